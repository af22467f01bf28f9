import type { InvoicingSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { useChange } from '../../records/use-change.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { formatPercent, parsePercent } from '../../words/money-text.ts';
import { SETUP_PROBLEMS } from './setup-problems.ts';

type TaxRateProps = {
  api: Pick<Bridge, 'setTaxRate'>;
  setup: Pick<InvoicingSetup, 'taxRateBp'>;
  canChange: boolean;
  /** Called after the rate was saved, to reload the setup. Resolves to null if the setup could not be reloaded. */
  onSaved: () => Promise<unknown>;
  onFailure: (error: unknown) => void;
};

/** The field for the tax rate of new invoices. */
export function TaxRate({ api, setup: { taxRateBp }, canChange, onSaved, onFailure }: TaxRateProps) {
  const { values, set, settle } = useRecordForm({ rate: String(taxRateBp / 100) });
  /**
   * After a save, this is the old tax rate, and "Saved." is shown. Once the reloaded rate differs from the old one, this becomes
   * null again.
   */
  const [savedOver, setSavedOver] = useState<number | null>(null);
  if (savedOver !== null && savedOver !== taxRateBp) setSavedOver(null);
  const { submit, busy, problem, setProblem } = useChange(onFailure, SETUP_PROBLEMS);

  const kept = useFocusKeepingProps<HTMLFormElement>(busy);

  async function save() {
    setSavedOver(null);
    const basisPoints = parsePercent(values.rate);
    if (basisPoints === null) return setProblem('Enter the rate as 0 to 100, such as 5.');
    await api.setTaxRate(basisPoints);
    setSavedOver(taxRateBp);
    if ((await onSaved()) !== null) settle(values);
  }
  return (
    <form
      {...kept}
      aria-label="Tax rate"
      noValidate
      onSubmit={event => (canChange ? submit(event, save) : event.preventDefault())}
      className="grid gap-2"
    >
      <div className="flex flex-wrap items-center gap-3">
        <p>
          The rate now is <strong>{formatPercent(taxRateBp)}</strong>.
        </p>
        <TextField
          label="Tax rate (%)"
          labelStyle="inline"
          value={values.rate}
          inputMode="decimal"
          className="w-40"
          onChange={event => {
            setSavedOver(null);
            set({ rate: event.target.value });
          }}
        />
        <Button variant="primary" size="sm" type="submit" busy={busy} disabled={!canChange}>
          Save tax rate
        </Button>
      </div>
      <p className="text-small text-muted">
        A new rate applies to new invoices only. Invoices already made keep the rate they were made with.
      </p>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {savedOver !== null && <Notice>Saved.</Notice>}
    </form>
  );
}
