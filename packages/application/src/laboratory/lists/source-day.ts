import type { ReportSetup, SourceDayAnswer } from '@orvane/contracts';
import type { WorkInvoiceInput } from '../../store/index.ts';
import { testSourceId, testSourcing } from '../test-sourcing.ts';
import { standing } from './standing.ts';

export type SourceDayLine = SourceDayAnswer['lines'][number];

/**
 * Lists which machine or outside lab ran each test of a day. Cancelled invoices are included, since their tests may have caused
 * costs.
 */
export function sourceDay(inputs: readonly WorkInvoiceInput[], day: string, setup: ReportSetup | null): SourceDayAnswer {
  const ofDay = inputs.filter(({ patientInvoice }) => patientInvoice.labBusinessDay === day);
  return {
    day,
    sources: [...(setup?.sources ?? [])],
    lines: ofDay.flatMap(input => {
      const { patientInvoice, patient, orders, records } = input;
      return orders
        .flatMap(({ tests }) => tests)
        .map(
          (test): SourceDayLine => ({
            labTestId: test.id,
            patientInvoiceId: patientInvoice.id,
            patientInvoiceNumber: patientInvoice.number,
            patientName: patient.name,
            testId: test.content.testId,
            testName: test.content.name,
            sourceId: testSourceId(test, records),
            sourceIds: testSourcing(test, records, setup).sources.map(({ id }) => id),
            patientInvoiceCancelled: standing(input).money.cancelled,
          }),
        );
    }),
  };
}
