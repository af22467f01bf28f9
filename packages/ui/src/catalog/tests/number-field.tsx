import { TextField } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';

const NUMBER = /^[+-]?\d+(\.\d*)?(e[+-]?\d+)?$/i;

/** Null for a text that is no number. */
function typedNumber(text: string): number | null {
  const typed = text.trim();
  const number = NUMBER.test(typed) ? Number(typed) : null;
  return number !== null && Number.isFinite(number) ? number : null;
}

type NumberFieldProps = {
  label: string;
  value: number | null;
  /** What a blank text, or one that is no number, stands for. */
  blank?: number;
  /** Takes digits only. */
  isWhole?: boolean;
  /** Under the box while its text is neither blank nor a number. */
  unread?: ReactNode;
  onChange: (value: number | null) => void;
};

/** Keeps the text as it is typed, so that "0." can stand on the way to 0.5, and follows a number that changes from outside. */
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
