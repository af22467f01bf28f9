import { TextField, type TextFieldProps } from './text-field.tsx';

export const MAX_DIGITS = 6;

export type PinFieldProps = Omit<
  TextFieldProps,
  'type' | 'onChange' | 'maxLength' | 'inputMode' | 'autoComplete' | 'labelStyle'
> & {
  value: string;
  /** Gets the digits alone, six at most. */
  onChange: (digits: string) => void;
};

/** The box for a PIN; it never shows its digits. It has no greatest length, which would cut a pasted "12-34 56" short. */
export function PinField({ onChange, ...rest }: PinFieldProps) {
  return (
    <TextField
      {...rest}
      type="password"
      inputMode="numeric"
      autoComplete="off"
      onChange={event => onChange(event.target.value.replace(/[^0-9]/g, '').slice(0, MAX_DIGITS))}
    />
  );
}
