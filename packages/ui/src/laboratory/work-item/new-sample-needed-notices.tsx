import { Notice } from '@orvane/ui-kit';
import type { OpenInvoice } from './open-invoice.ts';
import { nameIn, stepTimes } from './test-steps.ts';

/** Says which tests wait for a new sample because theirs was rejected, and why. */
export function NewSampleNeededNotices({ invoice: { line, views, now, timeZone } }: { invoice: OpenInvoice }) {
  return line.tests.map(({ labTestId, shortCode, stage, split }) => {
    const view = views.get(labTestId);
    const rejection = view?.records.findLast(record => record.type === 'LabTestSampleRejected');
    // The invoice and its tests are read separately. If either of them already shows that a new sample was collected, the notice
    // is left out.
    if (!rejection || split || stage !== 'waiting' || view?.state.stage !== 'waiting') return null;
    const [time] = stepTimes([rejection.occurredAt], now().toISOString(), timeZone);
    return (
      <Notice key={labTestId}>
        {shortCode}: sample rejected {time} by {nameIn(view, rejection.staffId)}. {rejection.reason}
      </Notice>
    );
  });
}
