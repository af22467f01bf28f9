import { SelectField, type SelectFieldProps, TextField, type TextFieldProps } from '@orvane/ui-kit';

/** A box in a cell of a row that is being edited; its label is its name only. */
export const CellText = (props: Omit<TextFieldProps, 'labelStyle'>) => <TextField {...props} labelStyle="hidden" />;

/** A short choice in such a cell, as between Shown and Hidden. */
export const CellChoice = <Value extends string>(props: Omit<SelectFieldProps<Value>, 'labelStyle' | 'size'>) => (
  <SelectField {...props} labelStyle="hidden" size="sm" />
);
