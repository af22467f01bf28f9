import { ChoiceGroup, TextField } from '@orvane/ui-kit';

/** The most characters of a name. */
export const NAME_MAX = 100;

/** Whether the counter offers a record on new invoices. Old ones keep what they name. */
export const VISIBILITY = [
  { value: 'shown', label: 'Yes' },
  { value: 'hidden', label: 'Hidden' },
] as const;

type Named = { name: string; hidden: boolean };
type NameAndVisibilityProps = { values: Named; isNew: boolean; onChange: (change: Partial<Named>) => void };

/** The fields of every record that the counter names on invoices. */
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
