import { ChoiceGroup, TextField } from '@orvane/ui-kit';

export const NAME_MAX = 100;

/**
 * Whether a record of the invoicing setup, such as a doctor or a channel, is offered on new invoices. Hiding the record doesn't
 * change existing invoices.
 */
export const VISIBILITY = [
  { value: 'shown', label: 'Yes' },
  { value: 'hidden', label: 'Hidden' },
] as const;

type Named = { name: string; hidden: boolean };
type NameAndVisibilityProps = { values: Named; isNew: boolean; onChange: (change: Partial<Named>) => void };

/** The fields "Name" and "Offered" in the forms for doctors and clients. A hidden record isn't offered on new invoices. */
export const NameAndVisibility = ({ values: { name, hidden }, isNew, onChange }: NameAndVisibilityProps) => (
  <>
    <TextField
      label="Name"
      value={name}
      maxLength={NAME_MAX}
      autoFocus={isNew}
      onChange={event => onChange({ name: event.target.value })}
    />
    <ChoiceGroup
      legend="Offered"
      value={hidden ? 'hidden' : 'shown'}
      options={VISIBILITY}
      onChange={value => onChange({ hidden: value === 'hidden' })}
    />
  </>
);
