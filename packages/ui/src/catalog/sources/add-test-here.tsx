/*
 * Lets the user add a test to one piece of equipment, switching between a button and a form. The
 * form saves up to two things in order, the cost and then the default source, and hands a sentence
 * about the result back to `AddTestHere`. That closes the form, shows the sentence and tells the
 * parent through `onAdded`. What the user may do decides which fields appear and which entries are
 * enough.
 */
import type { Equipment } from '@orvane/contracts';
import type { Bridge, ListedCatalogTest } from '@orvane/requests';
import { Button, CheckboxField, DateStepper, FormFoot, Notice, SelectField, TextField } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { parseRupees } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { addCost } from './add-cost.ts';
import { COST_HELP } from './source-rows.ts';

type AddTestHereProps = {
  api: Pick<Bridge, 'addTestSourceRate' | 'testSourceRates' | 'setCatalogTestDefaultSource'>;
  equipment: Equipment;
  tests: readonly ListedCatalogTest[];
  canMakeDefault: boolean;
  /**
   * Without this the cost and date fields are hidden, so the cost stays empty and only the default
   * can be set.
   */
  addsCosts: boolean;
  problems: RefusalWords;
  onAdded: () => void;
  onDraft: ReportDraft;
};

/**
 * Adds a test to a machine or tool. The user enters what the test costs there, makes this equipment the test's default, or both.
 * Use the equipment's id as `key`.
 */
export function AddTestHere(props: AddTestHereProps) {
  const { equipment, tests } = props;
  const [isOpen, setOpen] = useState(false);
  // Stays true after the first opening, so the button takes the focus when it returns but not when
  // the page first loads.
  const [wasOpen, setWasOpen] = useState(false);
  const [done, setDone] = useState<string | null>(null);
  // Leaves out tests that already run here by default. `filter` makes a new array, so `sort`
  // doesn't reorder the `tests` prop.
  const offered = tests
    .filter(({ active, defaultSourceId }) => active && defaultSourceId !== equipment.sourceId)
    .sort((a, b) => a.content.shortCode.localeCompare(b.content.shortCode));
  // Closing removes the form together with its state, so the next opening starts with empty
  // fields.
  if (isOpen)
    return (
      <AddForm
        {...props}
        offered={offered}
        onClose={() => setOpen(false)}
        onDone={words => {
          setDone(words);
          setOpen(false);
          props.onAdded();
        }}
      />
    );
  return (
    <div className="grid gap-2">
      {done && <Notice tone="done">{done}</Notice>}
      <Button
        variant="soft"
        // After the form has closed, the button that opened it gets the focus again.
        autoFocus={wasOpen}
        disabled={equipment.retired || offered.length === 0}
        onClick={() => {
          // Clears the last success message, which would otherwise show again after Cancel.
          setDone(null);
          setWasOpen(true);
          setOpen(true);
        }}
      >
        + Add a test here
      </Button>
      {equipment.retired && <p className="text-small text-muted">A retired piece takes no new tests.</p>}
    </div>
  );
}

type AddFormProps = AddTestHereProps & {
  offered: readonly ListedCatalogTest[];
  onClose: () => void;
  onDone: (words: string) => void;
};

function AddForm(props: AddFormProps) {
  const { api, equipment, offered, canMakeDefault, addsCosts, onClose, onDone } = props;
  const [testId, setTestId] = useState('');
  const [cost, setCost] = useState('');
  // The function itself is passed, so React calls it only for the first render, and the chosen day
  // stays put afterwards.
  const [fromDay, setFromDay] = useState(currentLabDay);
  // Starts ticked if the user may set defaults. Otherwise no checkbox is shown, this stays false,
  // and a cost is required.
  const [isDefault, setDefault] = useState(canMakeDefault);
  const { submit, busy, problem, setProblem } = useChange(null, props.problems);
  // Only a chosen test or a typed cost counts as unsaved work; changing just the day or the tick
  // doesn't.
  useDraft(props.onDraft, testId !== '' || cost !== '');
  const form = useRef<HTMLFormElement>(null);
  // Moves the focus to the first select in the form, the test field, once after opening.
  useEffect(() => form.current?.querySelector('select')?.focus(), []);

  async function add() {
    // Looks in the offered tests, so an empty choice is refused, and so is a test that has left
    // the list since it was chosen.
    const test = offered.find(({ id }) => id === testId);
    if (!test) return setProblem('Choose the test.');
    // Null stands for both blank and unreadable text, so the raw text tells them apart. A blank
    // cost passes if the default is ticked; unreadable text never does. Comparing with null also
    // lets a cost of 0 count as entered.
    const costPaise = parseRupees(cost);
    if (costPaise === null && cost.trim() !== '') return setProblem(COST_HELP);
    if (costPaise === null && !isDefault)
      return setProblem(
        addsCosts ? 'Enter what it costs here, or run it here by default.' : 'Tick Run it here by default to add it.',
      );
    // The cost goes first. If it fails, the default stays unchanged. If the default fails
    // afterwards, a retry with the same entries succeeds, because `addCost` accepts a cost that is
    // already recorded. It needs the equipment to match an equipment id with the source id in the
    // recorded lines.
    if (costPaise !== null)
      await addCost(api, { testId, equipmentId: equipment.id, costPaise, fromDay, note: null }, [equipment]);
    if (isDefault) await api.setCatalogTestDefaultSource(testId, equipment.sourceId);
    const { name } = test.content;
    onDone(
      isDefault
        ? `${name} runs on ${equipment.name} from now on. Samples already taken stay where they are.`
        : `${name} can run on ${equipment.name}; it still runs at ${test.defaultSourceName ?? 'its default'} unless moved.`,
    );
  }

  return (
    <div role="group" aria-label={`Add a test to ${equipment.name}`} className="rounded-sheet border p-3">
      <form ref={form} noValidate onSubmit={event => submit(event, add)} className="grid gap-3">
        <SelectField
          label="Test"
          value={testId}
          options={[
            { value: '', label: 'Choose a test' },
            ...offered.map(({ id, content }) => ({ value: id, label: `${content.shortCode} · ${content.name}` })),
          ]}
          onChange={setTestId}
        />
        {addsCosts && (
          <div className="flex flex-wrap items-end gap-3">
            <TextField
              label={canMakeDefault ? 'Cost here (₹, optional)' : 'Cost here (₹)'}
              inputMode="decimal"
              className="min-w-32 flex-1"
              value={cost}
              onChange={event => setCost(event.target.value)}
            />
            <DateStepper today={currentLabDay()} label="From" labelStyle="stacked" value={fromDay} onChange={setFromDay} />
          </div>
        )}
        {canMakeDefault && (
          <div>
            <CheckboxField label="Run it here by default" checked={isDefault} onChange={setDefault} />
            {isDefault && (
              <p className="text-small text-muted">
                New samples of the test run here; samples already taken stay where they are.
              </p>
            )}
          </div>
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" type="submit" variant="primary" busy={busy} busyLabel="Adding…">
            Add test
          </Button>
          {/* Cancel is disabled during the request. Otherwise the response could close a form that the user has opened in the
              meantime. */}
          <Button size="sm" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
        </FormFoot>
      </form>
    </div>
  );
}
