import { Notice } from '@orvane/ui-kit';
import type { OpenInvoice } from './open-invoice.ts';
import { nameIn, stepTimes } from './test-steps.ts';

/** Says which tests need a new sample, and why the previous sample was rejected. */
export function NewSampleNeededNotices({ invoice: { line, views, now, timeZone } }: { invoice: OpenInvoice }) {
  return line.tests.map(({ labTestId, shortCode, stage, split }) => {
    const view = views.get(labTestId);
    const rejection = view?.records.findLast(record => record.type === 'LabTestSampleRejected');
    // If a new sample was collected, no notice about the rejected one is shown. The invoice and its tests are loaded separately,
    // so the stage is checked in both.
    if (!rejection || split || stage !== 'waiting' || view?.state.stage !== 'waiting') return null;
    const [time] = stepTimes([rejection.occurredAt], now().toISOString(), timeZone);
    return (
      <Notice key={labTestId}>
        {shortCode}: sample rejected {time} by {nameIn(view, rejection.staffId)}. {rejection.reason}
      </Notice>
    );
  });
}
