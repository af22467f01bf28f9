/*
 * Collects a test, an outside lab, a charge and a starting day, and sends them as one new rate.
 * Submitting goes through `submit` from `useChange`, which runs `add`. That function checks the
 * input, waits for `addCost` and only then reports the test to the caller through `onAdded`.
 * Problems with the input and refused requests share the one notice above the buttons.
 */
import type { CatalogTest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, DateStepper, FormFoot, Notice, SelectField, TextField, useKeepDialogOpen } from '@orvane/ui-kit';
import { useState } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { useChange } from '../../records/use-change.ts';
import { parseRupees } from '../../words/money-text.ts';
import { TestSearchField } from '../test-search-field.tsx';
import { addCost } from './add-cost.ts';
import { PROBLEMS } from './outlab-tests.ts';
import type { VendorChoice } from './vendors.ts';

type RateFormProps = {
  api: Pick<Bridge, 'addTestSourceRate' | 'testSourceRates'>;
  /** The test for which the form was opened, or null if the user has to choose one. */
  testId: string | null;
  /** The outside lab that is chosen at first. If it is null, this is the first one in the list. */
  outlabId: string | null;
  catalog: readonly CatalogTest[];
  outlabs: readonly VendorChoice[];
  /**
   * Called only after the rate has been stored, with the id of the test that was chosen in the
   * form, which can differ from the `testId` prop.
   */
  onAdded: (testId: string) => void;
  onCancel: () => void;
};

/** The form that records what an outside lab charges for a test from a given day on. */
export function RateForm({ api, testId: startsWith, outlabId, catalog, outlabs, onAdded, onCancel }: RateFormProps) {
  // The prop only sets the starting value. Later changes to it don't replace what the user has
  // chosen.
  const [testId, setTestId] = useState(startsWith);
  // An `outlabId` that isn't in the list also falls back to the first outside lab. With an empty
  // list the value is an empty string.
  const [vendorId, setVendorId] = useState((outlabs.find(({ id }) => id === outlabId) ?? outlabs[0])?.id ?? '');
  const [charge, setCharge] = useState('');
  // The function itself is passed, so React calls it only for the first render and the user's
  // chosen day isn't reset later.
  const [fromDay, setFromDay] = useState(currentLabDay);
  const { submit, busy, problem, setProblem } = useChange(null, PROBLEMS);
  useKeepDialogOpen(busy);
  const tests = catalog.map(({ id, active, content: { shortCode, name, aliases } }) => ({
    id,
    active,
    shortCode,
    name,
    aliases,
  }));

  async function add() {
    // Returning here ends `add` before any request is made, and the form keeps its input.
    if (testId === null) return setProblem('Choose the test.');
    const costPaise = parseRupees(charge);
    // Compares with null and not with falsiness, because null is what marks text that can't be
    // read as an amount. An input of 450 becomes 45,000 paise.
    if (costPaise === null) return setProblem('Enter what the outlab charges in rupees, such as 450.');
    // If this rejects, `onAdded` isn't reached, so the caller never hears of a rate that wasn't
    // stored.
    await addCost(api, { testId, vendorId, costPaise, fromDay, note: null });
    onAdded(testId);
  }
  // `noValidate` turns off the browser's own checks, so the messages come from `add`. The charge
  // field is marked for focus only if the test was already given; otherwise the user has to choose
  // the test first.
  return (
    <form aria-label="Rate" noValidate onSubmit={event => submit(event, add)} className="grid gap-4">
      <TestSearchField label="Test" tests={tests} value={testId} onChange={setTestId} />
      <SelectField
        label="Outlab"
        value={vendorId}
        options={outlabs.map(({ id, name }) => ({ value: id, label: name }))}
        onChange={setVendorId}
      />
      <div className="flex flex-wrap items-start gap-3">
        <TextField
          label="They charge (₹)"
          inputMode="decimal"
          data-autofocus={startsWith === null ? undefined : ''}
          className="min-w-32 flex-1"
          value={charge}
          onChange={event => setCharge(event.target.value)}
        />
        <DateStepper today={currentLabDay()} label="From" labelStyle="stacked" value={fromDay} onChange={setFromDay} />
      </div>
      <p className="text-small text-muted">A rate is added, never changed: invoices before its day keep the rate they had.</p>
      {problem && <Notice tone="problem">{problem}</Notice>}
      <FormFoot>
        <Button size="sm" type="submit" variant="primary" busy={busy}>
          Add rate
        </Button>
        <Button size="sm" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
      </FormFoot>
    </form>
  );
}
