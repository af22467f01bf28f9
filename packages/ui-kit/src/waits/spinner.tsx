import { classes } from '../theme/classes.ts';

/** A small turning ring beside the text of a running action. It is hidden if the user's system asks for reduced motion. */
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
