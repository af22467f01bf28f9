import { SelectField, type SelectFieldProps, TextField, type TextFieldProps } from '@orvane/ui-kit';

/** A text field in a table row that is being edited. Its label is only read by screen readers. */
export const CellText = (props: Omit<TextFieldProps, 'labelStyle'>) => <TextField {...props} labelStyle="hidden" />;

/** A small select box in a table row that is being edited, such as for "Shown" and "Hidden". */
export const CellChoice = <Value extends string>(props: Omit<SelectFieldProps<Value>, 'labelStyle' | 'size'>) => (
  <SelectField {...props} labelStyle="hidden" size="sm" />
);
