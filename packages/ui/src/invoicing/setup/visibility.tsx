import { ChoiceGroup } from '@orvane/ui-kit';

/** Whether the counter offers a record on new invoices. Old ones keep what they name. */
export const VISIBILITY = [
  { value: 'shown', label: 'Yes' },
  { value: 'hidden', label: 'Hidden' },
] as const;

type VisibilityProps = { hidden: boolean; onChange: (hidden: boolean) => void };

export const Visibility = ({ hidden, onChange }: VisibilityProps) => (
  <ChoiceGroup
    legend="Offered"
    value={hidden ? 'hidden' : 'shown'}
    options={VISIBILITY}
    onChange={value => onChange(value === 'hidden')}
  />
);
