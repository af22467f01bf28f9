import { classes } from '../theme/classes.ts';

/** The small turning ring of every wait; it goes when the person asks for less motion, the words beside it stay. */
export function Spinner({ className }: { className?: string | undefined }) {
  return (
    <span
      aria-hidden="true"
      className={classes(
        'inline-block size-3 shrink-0 animate-spin rounded-full border-2 border-current border-r-transparent motion-reduce:hidden',
        className,
      )}
    />
  );
}
