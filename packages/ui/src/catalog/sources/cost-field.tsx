import { TextField } from '@orvane/ui-kit';

/** What a new test costs where it will run. */
export const CostField = ({ value, onChange }: { value: string; onChange: (text: string) => void }) => (
  <TextField
    label="Cost there (₹)"
    inputMode="decimal"
    placeholder="Optional"
    value={value}
    onChange={event => onChange(event.target.value)}
  />
);
