import { classes } from '../theme/classes.ts';

export type ColourFieldProps = {
  label: string;
  /** The colour, as "#" and six hexadecimal digits. */
  value: string;
  /**
   * Called with each colour that the user tries in the colour picker, even before it closes. The colour's hexadecimal digits are
   * in lower case.
   */
  onChange: (colour: string) => void;
  /** Makes the field invisible and stretches it over its parent, so that a click on the parent opens the colour picker. */
  cover?: boolean;
};

/** A field that opens the system's colour picker. Its label is only for screen readers and the tooltip. */
export function ColourFieldWithHiddenLabel({ label, value, onChange, cover = false }: ColourFieldProps) {
  return (
    <input
      type="color"
      autoComplete="off"
      aria-label={label}
      title={label}
      value={value}
      onChange={event => onChange(event.target.value.toLowerCase())}
      className={classes(
        'cursor-pointer',
        cover ? 'absolute inset-0 size-full opacity-0' : 'h-7 w-10 rounded-field border border-edge bg-paper p-0.5',
      )}
    />
  );
}
