/*
 * Lays an invisible file input over a label that looks like a button, so the browser's own control
 * takes the clicks and keys, and hands each chosen file to `onFile` without keeping it.
 */
import { CONTROL_HEIGHT, FIELD_RADIUS } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';

export type FileButtonProps = {
  label: string;
  accept?: string;
  disabled?: boolean;
  onFile: (file: File) => void;
};

/** A button that opens the file dialog and passes the chosen file on at once. The same file can be chosen again. */
export function FileButton({ label, accept, disabled = false, onFile }: FileButtonProps) {
  return (
    <label
      className={classes(
        'relative inline-flex cursor-pointer items-center justify-center border border-edge bg-paper px-2.5 text-small text-ink outline-accent has-focus-visible:outline-2 has-enabled:hover:bg-hover has-disabled:cursor-not-allowed has-disabled:opacity-50',
        CONTROL_HEIGHT.xs,
        FIELD_RADIUS,
      )}
    >
      {label}
      <input
        type="file"
        autoComplete="off"
        accept={accept}
        disabled={disabled}
        onChange={event => {
          const file = event.target.files?.[0];
          // Has to come after the file is read, because it empties `files`. If the old choice
          // stayed, choosing the same file again would bring no change event.
          event.target.value = '';
          if (file) onFile(file);
        }}
        className="absolute inset-0 size-full cursor-[inherit] opacity-0 file:cursor-[inherit]"
      />
    </label>
  );
}
