import { classes } from '../theme/classes.ts';

export type CountBadgeProps = {
  count: number;
  /** Places the badge beside an icon in the side menu, instead of after a name. */
  onIcon?: boolean;
  className?: string;
};

/**
 * A small red badge with a count. Don't render it if the count is 0. Screen readers skip the badge, so the button around it must
 * include the count in its name.
 */
export function CountBadge({ count, onIcon = false, className }: CountBadgeProps) {
  return (
    <span
      aria-hidden="true"
      className={classes(
        'inline-grid h-4.5 min-w-4.5 shrink-0 place-items-center rounded-full bg-warn-fill text-tiny leading-none font-bold whitespace-nowrap text-on-fill tabular-nums',
        onIcon ? 'absolute -top-1.5 left-4.5 px-0.5' : 'px-1',
        className,
      )}
    >
      {count > 99 ? '99+' : count}
    </span>
  );
}
