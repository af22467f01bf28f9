import { type KeyboardEvent, useId, useLayoutEffect, useReducer, useRef } from 'react';
import { CONTROL_HEIGHT, type ControlSize } from '../buttons/control-looks.ts';
import { typesText } from '../presses/hear-presses.ts';
import { classes } from '../theme/classes.ts';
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

/** Letters typed closer together than this, in ms, are one word. */
const ONE_WORD_MS = 1000;

/**
 * Finds a choice by its first letters. Those of the one that stands there leave it: the engine would make Cash a Card by "c". One
 * letter pressed again and again goes through all that begin with it.
 */
function useFirstLetters<Value extends string>({
  value,
  options,
  onChange,
}: Pick<SelectFieldProps<Value>, 'value' | 'options' | 'onChange'>) {
  const word = useRef({ text: '', at: Number.NEGATIVE_INFINITY });
  return (event: KeyboardEvent) => {
    const { text, at } = word.current;
    const goesOn = event.timeStamp - at < ONE_WORD_MS;
    if (!typesText(event) || (event.key === ' ' && !goesOn)) return;
    event.preventDefault();
    const letter = event.key.toLowerCase();
    const isAgain = goesOn && text === letter;
    word.current = { text: goesOn && !isAgain ? text + letter : letter, at: event.timeStamp };
    const first = Math.max(0, options.findIndex(option => option.value === value) + (isAgain ? 1 : 0));
    const inTurn = [...options.slice(first), ...options.slice(0, first)];
    const found = inTurn.find(({ label }) => label.toLowerCase().startsWith(word.current.text));
    if (found && found.value !== value) onChange(found.value);
  };
}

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
  const findByLetters = useFirstLetters({ value, options, onChange });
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
        className={classes(
          controlLook(labelStyle, className),
          'truncate pr-7',
          // Up to the row's own end, where every select has its mark.
          labelStyle === 'inline' && '-mr-2.5',
          labelStyle === 'hidden' && CONTROL_HEIGHT[size],
          labelStyle === 'hidden' && (size === 'md' ? 'text-body' : 'text-small'),
          labelStyle !== 'stacked' && 'font-semibold',
        )}
        onKeyDown={findByLetters}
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
