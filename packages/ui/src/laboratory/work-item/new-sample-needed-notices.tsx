import { Notice } from '@orvane/ui-kit';
import type { OpenInvoice } from './open-invoice.ts';
import { nameIn, stepTimes } from './test-steps.ts';

/** Says which tests wait for a new sample because theirs was rejected, and why. */
export function NewSampleNeededNotices({ invoice: { line, views, now, timeZone } }: { invoice: OpenInvoice }) {
  return line.tests.map(({ labTestId, shortCode, stage, split }) => {
    const view = views.get(labTestId);
    const rejection = view?.records.findLast(record => record.type === 'LabTestSampleRejected');
    // Leaves the notice out if a new sample was collected. The invoice and its tests are read separately, so both are checked.
    if (!rejection || split || stage !== 'waiting' || view?.state.stage !== 'waiting') return null;
    const [time] = stepTimes([rejection.occurredAt], now().toISOString(), timeZone);
    return (
      <Notice key={labTestId}>
        {shortCode}: sample rejected {time} by {nameIn(view, rejection.staffId)}. {rejection.reason}
      </Notice>
    );
  });
}
