import { useId, useLayoutEffect, useReducer, useRef } from 'react';
import { CONTROL_HEIGHT, type ControlSize } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { useFirstLetterSearch } from './first-letters.ts';
import { controlLook, Labelled, type LabelStyle } from './labelled.tsx';

export type SelectFieldProps<Value extends string = string> = {
  label: string;
  labelStyle?: LabelStyle;
  className?: string;
  value: string;
  /** Each value must be unique. If the choice is optional, the first option stands for "none". */
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
  /** The height of the box. It applies only if the label is hidden. */
  size?: ControlSize;
};

/** The CSS classes of a select box, shared by SelectField and ChoiceMenu. */
export const selectBoxClasses = ({
  labelStyle = 'stacked',
  className,
  size = 'md',
}: Pick<SelectFieldProps, 'labelStyle' | 'className' | 'size'>): string =>
  classes(
    controlLook(labelStyle, className),
    'truncate pr-7',
    // Moves the arrow to the right edge of the outline around the label and the select box.
    labelStyle === 'inline' && '-mr-2.5',
    labelStyle === 'hidden' && CONTROL_HEIGHT[size],
    labelStyle === 'hidden' && (size === 'md' ? 'text-body' : 'text-small'),
    labelStyle !== 'stacked' && 'font-semibold',
  );

/** A select box that opens the browser's own list. */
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
  const findByLetters = useFirstLetterSearch();
  const [, showValueAgain] = useReducer((count: number) => count + 1, 0);
  // React selects the first option if `value` matches none. Setting the index to −1 shows an empty box instead.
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
        // The full label as a tooltip, because a narrow box cuts it off.
        title={options.find(option => option.value === value)?.label}
        className={selectBoxClasses({ labelStyle, className, size })}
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
