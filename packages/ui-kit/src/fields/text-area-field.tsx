/*
 * Puts a textarea into `Labelled`, joined to its label by a shared id, and passes each change on
 * to the caller once the text has been cleaned.
 */
import { type ComponentProps, useId } from 'react';
import { STACKED_BOX } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { Labelled } from './labelled.tsx';
import { replaceControlCharacters } from './unseen-characters.ts';

export type TextAreaFieldProps = ComponentProps<'textarea'> & { label: string };

/** A labelled text box of several lines. The user can resize its height, not its width. */
export function TextAreaField({ label, className, rows = 3, onChange, ...rest }: TextAreaFieldProps) {
  // Hooks must run on each render, so an id is made even if the caller's own id then replaces it.
  const ownId = useId();
  const id = rest.id ?? ownId;
  return (
    <Labelled id={id} label={label} labelStyle="stacked" className={className}>
      <textarea
        autoComplete="off"
        {...rest}
        id={id}
        rows={rows}
        onChange={event => {
          // This must come first, because the caller's handler reads the text from the same
          // element.
          replaceControlCharacters(event.target);
          onChange?.(event);
        }}
        className={classes(STACKED_BOX, 'block min-h-24 resize-y py-1.5')}
      />
    </Labelled>
  );
}
