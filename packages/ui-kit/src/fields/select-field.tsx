import { useId, useLayoutEffect, useReducer, useRef } from 'react';
import { CONTROL_HEIGHT, type ControlSize } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { useFirstLetters } from './first-letters.ts';
import { controlLook, Labelled, type LabelStyle } from './labelled.tsx';

export type SelectFieldProps<Value extends string = string> = {
  label: string;
  labelStyle?: LabelStyle;
  className?: string;
  value: string;
  /** Values are unique; a choice that may be left empty starts with an entry of its own words. */
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  /** The height under a hidden label. */
  size?: ControlSize;
};

/** The box of a choice, whatever opens its list. */
export const choiceLook = ({
  labelStyle = 'stacked',
  className,
  size = 'md',
}: Pick<SelectFieldProps, 'labelStyle' | 'className' | 'size'>): string =>
  classes(
    controlLook(labelStyle, className),
    'truncate pr-7',
    // Up to the row's own end, where every choice has its mark.
    labelStyle === 'inline' && '-mr-2.5',
    labelStyle === 'hidden' && CONTROL_HEIGHT[size],
    labelStyle === 'hidden' && (size === 'md' ? 'text-body' : 'text-small'),
    labelStyle !== 'stacked' && 'font-semibold',
  );

/** One choice from the system's own list. */
export function SelectField<Value extends string>({
  label,
  labelStyle = 'stacked',
  className,
  value,
  options,
  onChange,
  size = 'md',
}: SelectFieldProps<Value>) {
  const id = useId();
  const select = useRef<HTMLSelectElement>(null);
  const findByLetters = useFirstLetters();
  const [, showValueAgain] = useReducer((count: number) => count + 1, 0);
  // Set by hand, since React shows the first option for a value that is none of them; −1 shows no choice.
  useLayoutEffect(() => {
    const index = options.findIndex(option => option.value === value);
    if (select.current && select.current.selectedIndex !== index) select.current.selectedIndex = index;
  });
  return (
    <Labelled id={id} label={label} labelStyle={labelStyle} className={className}>
      <select
        ref={select}
        id={id}
        autoComplete="off"
        aria-label={labelStyle === 'hidden' ? label : undefined}
        // A narrow box cuts its choice.
        title={options.find(option => option.value === value)?.label}
        className={choiceLook({ labelStyle, className, size })}
        onKeyDown={event => findByLetters(event, { value, options, onChange })}
        onChange={event => {
          const chosen = options[event.target.selectedIndex];
          if (chosen) onChange(chosen.value);
          showValueAgain();
        }}
      >
        {options.map(option => (
          <option key={option.value} value={option.value}>
            {option.label}
          </option>
        ))}
      </select>
    </Labelled>
  );
}
