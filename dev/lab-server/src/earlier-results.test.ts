/*
 * Runs earlierResults on small in-memory logs, without a server. logOf stamps entries by position,
 * so the order of its arguments decides when an invoice was placed and when its test was released.
 * visit supplies three entries that refer to one another by ids built from the invoice's name, and
 * the tests rearrange or extend them.
 */
import type { SyncedEntry } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { earlierResults } from './earlier-results.ts';
import { Log } from './log.ts';

type Written = Pick<SyncedEntry, 'aggregateType' | 'aggregateId' | 'type' | 'payload'>;

/** A log with these entries, one minute apart from 09:10 on. */
function logOf(...entries: Written[]): Log {
  const log = new Log();
  for (const [index, entry] of entries.entries()) {
    // Entry 0 is at 09:10 and entry 4 at 09:14. The expected times below depend on this, so an
    // inserted entry shifts those after it.
    const occurredAt = `2026-11-08T09:${10 + index}:00.000Z`;
    log.add({
      id: `entry ${index}`,
      labId: 'lab',
      labComputerId: 'counter',
      actorId: 'meera',
      schemaVersion: 1,
      baseVersion: 0,
      ...entry,
      occurredAt,
      receivedAt: occurredAt,
      origin: 'lab-computer',
      skippable: false,
    });
  }
  return log;
}

const record = (aggregateType: string, aggregateId: string, type: string, payload: object): Written => ({
  aggregateType,
  aggregateId,
  type,
  payload,
});

/** The log entries of an invoice with one haemoglobin test, released with this value. */
const visit = (invoice: string, value: string) => {
  const results = [{ code: 'HB', value, calculatedOverride: false, markOverride: null }];
  const released = { labTestId: `${invoice}-test`, type: 'LabTestReleased', after: null, mode: 'auto', results };
  const tests = [{ id: `${invoice}-test`, content: { testId: 'hb', parameters: [{ code: 'HB', unit: 'g/dL' }] } }];
  return [
    record('patient-invoice', invoice, 'PatientInvoiceIssued', { patientId: 'devi' }),
    record('patient-order', `${invoice}-order`, 'PatientOrderOpened', { patientInvoiceId: invoice, tests }),
    record('lab-test-log', `${invoice}-release`, 'LabTestReleased', released),
  ];
};

test('the earlier results are those of the latest invoice, even if an older sample was released later', () => {
  const leftover = visit('leftover', '12.5');
  const release = leftover.splice(2);
  // The leftover invoice is placed at 09:10 but released last, at 09:15. The newer one is placed
  // at 09:12 and released at 09:14. Choosing by release time would give 12.5.
  const log = logOf(...leftover, ...visit('newer', '11.8'), ...release);
  expect(earlierResults({ log }, 'devi')).toMatchObject([{ value: '11.8', placedAt: '2026-11-08T09:12:00.000Z' }]);
});

test('the earlier results of a patient leave out blank values and cancelled invoices', () => {
  const cancelled = { patientInvoiceId: 'second', reason: 'Wrong patient' };
  const log = logOf(
    ...visit('first', '12.5'),
    ...visit('second', '4.1'),
    ...visit('third', ' '),
    record('patient-invoice-cancellation', 'c', 'PatientInvoiceCancelled', cancelled),
  );
  // The third invoice is the latest, but its blank value must not hide the 12.5 of the first.
  expect(earlierResults({ log }, 'devi')).toEqual([
    {
      testId: 'hb',
      code: 'HB',
      value: '12.5',
      unit: 'g/dL',
      placedAt: '2026-11-08T09:10:00.000Z',
      releasedAt: '2026-11-08T09:12:00.000Z',
    },
  ]);
});
