import { TextField } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';

const NUMBER = /^[+-]?\d+(\.\d*)?(e[+-]?\d+)?$/i;

function typedNumber(text: string): number | null {
  const typed = text.trim();
  const number = NUMBER.test(typed) ? Number(typed) : null;
  return number !== null && Number.isFinite(number) ? number : null;
}

type NumberFieldProps = {
  label: string;
  value: number | null;
  /** The value to use if the text is empty or not a number. */
  blank?: number;
  /** Whether only digits can be typed. */
  isWhole?: boolean;
  /** A message shown while the text is neither empty nor a number. */
  unread?: ReactNode;
  onChange: (value: number | null) => void;
};

/** A field for a number. It keeps the text as typed, so that "0." isn't removed while the user types 0.5. */
export function NumberField({ label, value, blank, isWhole = false, unread, onChange }: NumberFieldProps) {
  const numberOf = (typed: string) => typedNumber(typed) ?? blank ?? null;
  const [typed, setTyped] = useState(value === null ? '' : String(value));
  const text = numberOf(typed) === value ? typed : String(value ?? '');
  return (
    <div>
      <TextField
        label={label}
        inputMode={isWhole ? 'numeric' : 'decimal'}
        value={text}
        onChange={event => {
          const next = event.target.value;
          if (isWhole && !/^\d*$/.test(next)) return;
          setTyped(next);
          onChange(numberOf(next));
        }}
      />
      {text.trim() !== '' && typedNumber(text) === null && unread}
    </div>
  );
}
