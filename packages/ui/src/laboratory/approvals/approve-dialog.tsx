import type { LabTestView } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Notice, PasswordField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useAttempt } from '../../saving/use-attempt.ts';
import { count } from '../../words/count.ts';
import { deletedValuesText } from '../deleted-values.ts';
import { isStale, PROBLEMS } from './approval-problems.ts';
import { CriticalValuesWarning } from './critical-values-warning.tsx';
import { DecisionDialogFrame } from './decision-dialog-frame.tsx';
import { findDeletedFromTest } from './judged-values.ts';

type ApproveDialogProps = {
  api: Pick<Bridge, 'approve'>;
  /** The tests as they were shown when the dialog opened. The back end refuses a test that has changed since. */
  views: readonly LabTestView[];
  onDone: (words: string) => void;
  onCancel: () => void;
  onStale: () => void;
};

export function ApproveDialog({ api, views, onDone, onCancel, onStale }: ApproveDialogProps) {
  const [secret, setSecret] = useState('');
  const { submit, busy, problem } = useAttempt(PROBLEMS);
  const tests = count(views.length, 'test', 'tests');

  async function approve() {
    const seen = views.map(({ labTestId, state }) => ({ labTestId, expectedLatestId: state.latestId }));
    await api.approve(seen, secret);
    onDone(`${tests}${ofOneInvoice(views)} approved and released.`);
  }
  function followRefusal(error: unknown) {
    setSecret('');
    if (isStale(error)) onStale();
  }

  return (
    <DecisionDialogFrame
      title={`Approve ${tests}`}
      confirmLabel={`Approve ${tests}`}
      busyLabel="Approving…"
      busy={busy}
      problem={problem}
      onConfirm={event => submit(event, approve, followRefusal)}
      onCancel={onCancel}
    >
      <CriticalValuesWarning views={views} />
      <ul className="grid max-h-60 gap-1 overflow-y-auto">
        {views.map(view => {
          const { labTestId, test, dayNumber, patient } = view;
          const deleted = findDeletedFromTest(view).size;
          return (
            <li key={labTestId} className="wrap-anywhere">
              <b className="font-semibold">{test.shortCode}</b> of {dayNumber} {patient.name}
              {deleted > 0 && <span className="font-semibold text-warn"> · {deletedValuesText(deleted)}</span>}
            </li>
          );
        })}
      </ul>
      <p>Approving releases them with your signature if you are a signatory, and their department’s signatories.</p>
      <UnsignedTests views={views} />
      <PasswordField
        label="Password or PIN"
        value={secret}
        required
        data-autofocus=""
        onChange={event => setSecret(event.target.value)}
      />
    </DecisionDialogFrame>
  );
}

/**
 * Names the tests whose report will have no signature, because their department has no signatory. If the lab has no signatories
 * at all, its reports are meant to have no signature, and nothing is shown.
 */
function UnsignedTests({ views }: Pick<ApproveDialogProps, 'views'>) {
  const codes = new Set(views.filter(view => view.lacksSignatory).map(({ test }) => test.shortCode));
  if (codes.size === 0) return null;
  return <Notice>No signature on the report for {[...codes].join(', ')}. Signatories are chosen in Setup › Signatories.</Notice>;
}

/** Returns a text such as " of R1-007 Asha Pillai". Empty if the tests belong to several invoices. */
function ofOneInvoice(views: readonly LabTestView[]): string {
  const [first] = views;
  if (!first || views.some(({ patientInvoiceId }) => patientInvoiceId !== first.patientInvoiceId)) return '';
  return ` of ${first.dayNumber} ${first.patient.name}`;
}
