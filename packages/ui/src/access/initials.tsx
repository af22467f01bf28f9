import { classes, initials } from '@orvane/ui-kit';

const SIZES = { card: 'size-12 text-title', row: 'size-9 text-body' };

/** A circle with a person's initials, shown next to their name. */
export function Initials({ name, size }: { name: string; size: keyof typeof SIZES }) {
  return (
    <span
      aria-hidden="true"
      className={classes('grid shrink-0 place-items-center rounded-full bg-accent-fill font-semibold text-on-fill', SIZES[size])}
    >
      {initials(name)}
    </span>
  );
}
