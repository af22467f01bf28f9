/**
 * Draws the page's icons as unfilled lines in the current text colour, each from one path on a 20
 * by 20 grid; a new entry here is at once a name that Icon accepts.
 */
const PATHS = {
  desk: 'M3 8h14M5 8v8M15 8v8M7 4h6v4H7z',
  bench: 'M8 3h4M9 3v5l-4.5 7.5A1 1 0 0 0 5.4 17h9.2a1 1 0 0 0 .9-1.5L11 8V3M6.8 12h6.4',
  office: 'M4 17V6l6-3 6 3v11M8 17v-4h4v4M8 9h.01M12 9h.01',
  setup: 'M4 6h8M15 6h1M4 14h1M8 14h8M13.5 4v4M6.5 12v4',
  flag: 'M5 17V4M5 4h9l-2 3.5L14 11H5',
  lock: 'M5 9h10v8H5zM7 9V6.5a3 3 0 0 1 6 0V9',
  edit: 'M4 16l1-4 8-8 3 3-8 8z',
  remove: 'M5 6h10M8 6V4h4v2M6.5 6l.7 10h5.6l.7-10',
};

/**
 * Hidden from screen readers, so a control that shows only an icon needs a label of its own.
 */
export function Icon({ of }: { of: keyof typeof PATHS }) {
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 20 20"
      className="fill-none stroke-current stroke-[1.6]"
      strokeLinejoin="round"
      strokeLinecap="round"
    >
      <path d={PATHS[of]} />
    </svg>
  );
}
