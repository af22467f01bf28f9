import { type SyntheticEvent, useEffect, useRef } from 'react';
import { INVALID_DATE } from './calendar-day.ts';
import { TextField, type TextFieldProps } from './text-field.tsx';

export type DateFieldProps = Omit<TextFieldProps, 'ref' | 'type' | 'value' | 'onChange'> & {
  /** The date as "YYYY-MM-DD", an empty text for no date, or `INVALID_DATE`. */
  value: string;
  /** Called with the date as typed, even if it is after `max`. The form has to check it. */
  onChange: (day: string) => void;
};

/** A date field that can be left empty. */
export function DateField({ value, onChange, ...rest }: DateFieldProps) {
  const box = useRef<HTMLInputElement>(null);
  // For an incomplete date the browser returns an empty value. Only `badInput` shows that something was typed.
  function read({ currentTarget: { value: typed, validity } }: SyntheticEvent<HTMLInputElement>) {
    const day = validity.badInput ? INVALID_DATE : typed;
    if (day !== value) onChange(day);
  }
  useEffect(() => {
    // If the form clears the date, an incomplete date is removed from the box too.
    if (value === '' && box.current?.validity.badInput) box.current.value = '';
  }, [value]);
  return <TextField {...rest} ref={box} type="date" value={value === INVALID_DATE ? '' : value} onChange={read} onKeyUp={read} />;
}
