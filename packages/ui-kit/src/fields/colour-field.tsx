import { classes } from '../theme/classes.ts';

export type ColourFieldProps = {
  label: string;
  /** "#" and six hex digits. */
  value: string;
  /** Gets every colour that the chooser passes through, in lower case. */
  onChange: (colour: string) => void;
  /** Lies unseen over what its holder shows, and opens the chooser from there. */
  cover?: boolean;
};

/** Any colour, from the system's own chooser. Its name is not shown. */
export function ColourField({ label, value, onChange, cover = false }: ColourFieldProps) {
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
