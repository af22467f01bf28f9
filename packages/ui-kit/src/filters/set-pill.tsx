import { classes } from '../theme/classes.ts';

export type SetPillProps = {
  label: string;
  value: string;
  /** Opens the dialog in which the user can change `value`. */
  onOpen: () => void;
  /** Clears `value` after a click on ✕. Tab skips the ✕, so the dialog that `onOpen` opens must be able to clear the value too. */
  onClear?: () => void;
};

/** Shows a filter value that was chosen in a dialog, with buttons to change and to clear it. */
export function SetPill({ label, value, onOpen, onClear }: SetPillProps) {
  return (
    <span className="inline-flex">
      <button
        type="button"
        aria-label={`${label}: ${value}, change`}
        onClick={onOpen}
        className={classes(
          'min-h-7 border bg-paper px-2.5 text-start text-small wrap-anywhere text-ink hover:bg-hover',
          onClear ? 'rounded-l-field' : 'rounded-field',
        )}
      >
        <span className="text-muted">{label}</span> <span className="font-bold">{value}</span>
      </button>
      {onClear && (
        <button
          type="button"
          // Users count the Tab stops to reach the next control. So a set value must have as many stops as an empty one.
          tabIndex={-1}
          aria-label={`Clear ${label}`}
          title={`Clear ${label}`}
          onClick={onClear}
          className="grid min-h-7 w-7 shrink-0 place-items-center rounded-r-field border border-l-0 bg-paper text-small text-muted hover:bg-hover hover:text-ink"
        >
          <span aria-hidden="true">✕</span>
        </button>
      )}
    </span>
  );
}
