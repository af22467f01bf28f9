import { useId } from 'react';
import { STACKED_BOX } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { Labelled } from './labelled.tsx';

export type FileFieldProps = {
  /** Should say which files are allowed, such as "Signature (PNG or JPEG, up to 1 MB)". */
  label: string;
  accept?: string;
  /** Called with the chosen file, or null if the user removed it. The caller reads and checks the file. */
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
