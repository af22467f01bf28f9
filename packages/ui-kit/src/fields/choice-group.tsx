import { useId } from 'react';
import { CONTROL_HEIGHT, FIELD_RADIUS, INLINE_LABEL, STACKED_LABEL } from '../buttons/control-looks.ts';
import { BoldWidthText } from '../marks/bold-width-text.tsx';
import { classes } from '../theme/classes.ts';
import type { LabelStyle } from './labelled.tsx';

export type ChoiceGroupProps<Value extends string = string> = {
  legend: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  labelStyle?: LabelStyle;
  /** The default is "md" with a stacked label, else "sm". */
  size?: 'md' | 'sm';
};

const LEGENDS: Record<LabelStyle, string> = { stacked: STACKED_LABEL, inline: INLINE_LABEL, hidden: 'sr-only' };

/** A short list of options, all visible, of which one is chosen. */
export function ChoiceGroup<Value extends string>({
  legend,
  value,
  options,
  onChange,
  labelStyle = 'stacked',
  size = labelStyle === 'stacked' ? 'md' : 'sm',
}: ChoiceGroupProps<Value>) {
  const id = useId();
  return (
    <fieldset aria-labelledby={id} className={classes('min-w-0', labelStyle === 'inline' && 'flex items-center gap-2')}>
      <span id={id} className={LEGENDS[labelStyle]}>
        {legend}
      </span>
      <div
        className={classes(
          'inline-grid auto-cols-fr grid-flow-col border border-edge bg-paper',
          CONTROL_HEIGHT[size],
          FIELD_RADIUS,
        )}
      >
        {options.map(option => (
          <label
            key={option.value}
            className={classes(
              'relative grid place-items-center border-l text-center outline-accent first:rounded-l-tag first:border-l-0 last:rounded-r-tag has-focus-visible:z-1 has-focus-visible:outline-2',
              size === 'md' ? 'px-3 text-body' : 'px-2 text-small',
              option.value === value ? 'bg-accent-tint font-bold text-accent' : 'text-ink hover:bg-hover',
            )}
          >
            <input
              type="radio"
              autoComplete="off"
              name={id}
              value={option.value}
              checked={option.value === value}
              onChange={() => onChange(option.value)}
              className="absolute inset-0 size-full cursor-pointer opacity-0"
            />
            <BoldWidthText>{option.label}</BoldWidthText>
          </label>
        ))}
      </div>
    </fieldset>
  );
}
