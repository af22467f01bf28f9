import { useId } from 'react';
import { STACKED_BOX } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { Labelled } from './labelled.tsx';

export type FileFieldProps = {
  /** Says what is wanted, such as the kinds of picture and the size allowed. */
  label: string;
  accept?: string;
  /** Gets the chosen file, or null once the choice is emptied; the caller reads and judges it. */
  onFile: (file: File | null) => void;
  className?: string;
};

export function FileField({ label, accept, onFile, className }: FileFieldProps) {
  const id = useId();
  return (
    <Labelled id={id} label={label} labelStyle="stacked" className={className}>
      <input
        id={id}
        type="file"
        autoComplete="off"
        accept={accept}
        onChange={event => onFile(event.target.files?.[0] ?? null)}
        className={classes(
          STACKED_BOX,
          'py-1.5 text-muted file:mr-3 file:cursor-pointer file:font-semibold file:text-ink hover:file:underline',
        )}
      />
    </Labelled>
  );
}
