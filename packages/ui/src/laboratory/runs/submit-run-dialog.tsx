/*
 * Shows the last question before a run is submitted, with one list item per test and its warnings
 * below the patient. It holds no state and sends nothing itself: the rows come with their notes
 * ready, and both answers go back through callbacks.
 */
import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import { count } from '../../words/count.ts';
import type { AskedRow } from './use-confirm-and-submit-run.ts';

type SubmitRunDialogProps = { rows: readonly AskedRow[]; onSubmit: () => void; onClose: () => void };

/** Asks before tests are submitted. Lists each patient with what the user may have missed. */
export function SubmitRunDialog({ rows, onSubmit, onClose }: SubmitRunDialogProps) {
  // Used for both the title and the button, so the question and its answer can't name different
  // numbers of tests.
  const what = `Submit ${count(rows.length, 'test', 'tests')}`;
  // Each note is its own React key, so the notes of one row must differ from each other.
  return (
    <Dialog open title={`${what}?`} width="md" onClose={onClose}>
      <ul className="mb-4 grid gap-1.5">
        {rows.map(({ row, notes }) => (
          <li key={row.labTestId} className="wrap-anywhere">
            <b>
              {row.dayNumber} {row.patient.name}
            </b>
            {notes.map(note => (
              <p key={note} className="text-small text-warn">
                {note}
              </p>
            ))}
          </li>
        ))}
      </ul>
      <div className="sticky bottom-0 bg-sheet pt-2">
        <FormFoot>
          <Button size="sm" variant="primary" data-autofocus="" onClick={onSubmit}>
            {what}
          </Button>
          <Button size="sm" onClick={onClose}>
            Go back
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}
