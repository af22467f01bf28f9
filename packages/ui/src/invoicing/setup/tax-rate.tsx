import type { InvoicingSetup } from '@orvane/contracts';
import { Button, Notice, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useFocusWithin } from '../../keys/use-focus-within.ts';
import { useChange } from '../../records/use-change.ts';
import { formatPercent, parsePercent } from '../../words/money-text.ts';
import { SETUP_PROBLEMS } from './setup-problems.ts';

type TaxRateProps = {
  api: Pick<Bridge, 'setTaxRate'>;
  setup: Pick<InvoicingSetup, 'taxRateBp'>;
  canChange: boolean;
  onSaved: () => void;
  onFailure: (error: unknown) => void;
};

/** The tax on new invoices. */
export function TaxRate(props: TaxRateProps) {
  const { taxRateBp } = props.setup;
  const kept = useFocusWithin(taxRateBp);
  return (
    <div {...kept}>
      {/* Begins anew with each rate. */}
      <TaxRateForm key={taxRateBp} {...props} />
    </div>
  );
}

function TaxRateForm({ api, setup: { taxRateBp }, canChange, onSaved, onFailure }: TaxRateProps) {
  const [typed, setTyped] = useState(String(taxRateBp / 100));
  const [isSaved, setSaved] = useState(false);
  const { run, busy, problem, setProblem } = useChange(onFailure, SETUP_PROBLEMS);

  const kept = useFocusWithin<HTMLFormElement>(busy);

  async function save() {
    setSaved(false);
    const basisPoints = parsePercent(typed);
    if (basisPoints === null) return setProblem('Enter the rate as 0 to 100, such as 5.');
    await api.setTaxRate(basisPoints);
    setSaved(true);
    onSaved();
  }
  return (
    <form
      {...kept}
      aria-label="Tax rate"
      noValidate
      onSubmit={event => (canChange ? run(event, save) : event.preventDefault())}
      className="grid gap-2"
    >
      <div className="flex flex-wrap items-center gap-3">
        <p>
          The rate now is <strong>{formatPercent(taxRateBp)}</strong>.
        </p>
        <TextField
          label="Tax rate (%)"
          labelStyle="inline"
          value={typed}
          inputMode="decimal"
          className="w-40"
          onChange={event => setTyped(event.target.value)}
        />
        <Button variant="primary" size="sm" type="submit" busy={busy} disabled={!canChange}>
          Save tax rate
        </Button>
      </div>
      <p className="text-small text-muted">
        A new rate applies to new invoices only. Invoices already made keep the rate they were made with.
      </p>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {isSaved && <Notice>Saved.</Notice>}
    </form>
  );
}
