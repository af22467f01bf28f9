import { TextField, type TextFieldProps } from './text-field.tsx';

export const MAX_DIGITS = 6;

export type PinFieldProps = Omit<
  TextFieldProps,
  'type' | 'onChange' | 'maxLength' | 'inputMode' | 'autoComplete' | 'labelStyle'
> & {
  value: string;
  /** Called with the digits only, at most six. */
  onChange: (digits: string) => void;
};

/** A box for a PIN, which never shows its digits. There is no `maxLength`, because it would cut off a pasted "12-34 56". */
export function PinField({ onChange, ...rest }: PinFieldProps) {
  return (
    <TextField
      {...rest}
      type="password"
      inputMode="numeric"
      autoComplete="off"
      data-takes-letters=""
      onChange={event => onChange(event.target.value.replace(/[^0-9]/g, '').slice(0, MAX_DIGITS))}
    />
  );
}
