import { classes } from '../theme/classes.ts';

export type CountBadgeProps = {
  count: number;
  /** On the corner of a rail icon; otherwise it follows a name. */
  onIcon?: boolean;
  className?: string;
};

/** A count above zero. Screen readers skip it: the control that carries it says the count in its own name. */
export function CountBadge({ count, onIcon = false, className }: CountBadgeProps) {
  return (
    <span
      aria-hidden="true"
      className={classes(
        'inline-grid h-4.5 min-w-4.5 shrink-0 place-items-center rounded-full bg-warn-fill px-1 text-tiny leading-none font-bold whitespace-nowrap text-on-fill tabular-nums',
        onIcon && 'absolute -top-1.5 left-3 ring-2 ring-rail',
        className,
      )}
    >
      {count > 99 ? '99+' : count}
    </span>
  );
}
