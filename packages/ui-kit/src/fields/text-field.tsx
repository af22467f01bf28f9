/*
 * Builds a labelled input whose changes go through one handler, which cleans the text and then
 * calls the caller's `onChange`. For types that begin with "date", it adds the key handling that
 * accepts separators. That hook sets the value and dispatches an `input` event, so a date typed
 * with separators reaches the same handler.
 */
import { type ComponentProps, useId } from 'react';
import { CONTROL_HEIGHT } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { DATE_LANGUAGE, LAST_DAY } from './calendar-day.ts';
import { controlLook, Labelled, type LabelStyle } from './labelled.tsx';
import { replaceControlCharacters } from './unseen-characters.ts';
import { useAcceptDateSeparators } from './use-accept-date-separators.ts';

export type TextFieldProps = ComponentProps<'input'> & { label: string; labelStyle?: LabelStyle };

export function TextField({ label, labelStyle = 'stacked', className, onChange, ...rest }: TextFieldProps) {
  const ownId = useId();
  const id = rest.id ?? ownId;
  // Called for each type, because hooks can't be conditional. The handlers are only attached to
  // dates.
  const separatedDate = useAcceptDateSeparators();
  const hasDay = rest.type?.startsWith('date') ?? false;
  const hidden = labelStyle === 'hidden';
  return (
    <Labelled id={id} label={label} labelStyle={labelStyle} className={className}>
      <input
        aria-label={hidden ? label : undefined}
        autoComplete="off"
        lang={hasDay ? DATE_LANGUAGE : undefined}
        // Without a `max`, the browser accepts six digits for the year, and the digits of the hour would end up in the year.
        max={rest.type === 'datetime-local' ? `${LAST_DAY}T23:59` : undefined}
        {...rest}
        {...(hasDay && separatedDate)}
        id={id}
        onChange={event => {
          // A date's value has no control characters, so this returns before `setSelectionRange`,
          // which throws on date inputs.
          replaceControlCharacters(event.target);
          onChange?.(event);
        }}
        className={classes(controlLook(labelStyle, className), hidden && `${CONTROL_HEIGHT.sm} text-body`)}
      />
    </Labelled>
  );
}
