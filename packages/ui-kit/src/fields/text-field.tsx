import { type ComponentProps, useId } from 'react';
import { CONTROL_HEIGHT } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { DATE_LANGUAGE } from './calendar-day.ts';
import { controlLook, Labelled, type LabelStyle } from './labelled.tsx';
import { replaceUnseen } from './unseen-characters.ts';
import { useSeparatedDay } from './use-separated-day.ts';

export type TextFieldProps = ComponentProps<'input'> & { label: string; labelStyle?: LabelStyle };

/** A labelled box of one line. */
export function TextField({ label, labelStyle = 'stacked', className, onChange, ...rest }: TextFieldProps) {
  const ownId = useId();
  const id = rest.id ?? ownId;
  const separatedDay = useSeparatedDay();
  const hidden = labelStyle === 'hidden';
  return (
    <Labelled id={id} label={label} labelStyle={labelStyle} className={className}>
      <input
        aria-label={hidden ? label : undefined}
        autoComplete="off"
        lang={rest.type?.startsWith('date') ? DATE_LANGUAGE : undefined}
        {...rest}
        {...(rest.type === 'date' && separatedDay)}
        id={id}
        onChange={event => {
          replaceUnseen(event.target);
          onChange?.(event);
        }}
        className={classes(controlLook(labelStyle, className), hidden && `${CONTROL_HEIGHT.sm} text-body`)}
      />
    </Labelled>
  );
}
