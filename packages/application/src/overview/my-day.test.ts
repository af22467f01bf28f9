import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { queuedMyDay } from '../../../../src/core/repositories/queued-reads.ts';
import { draftOf, openTestLab, type TestLab } from '../../test/lab.ts';
import { ASHA, CHITRA, TESTS } from '../../test/small-lab.ts';
import type { LabTestRecord } from '../store/index.ts';
import { MyDayQuery } from './my-day.ts';

let lab: TestLab;

beforeEach(() => {
  lab = openTestLab();
});
afterEach(() => lab.close());

const SEES = {
  invoices: 'patient-invoices.manage',
  money: 'patient-payments.manage',
  reports: 'patient-invoice-reports.print',
  results: 'lab-test-results.enter',
};

function myDay(permissions: string[], staffId = ASHA) {
  const queries = queuedMyDay(lab.store.myDay, lab.store.queued);
  return new MyDayQuery({ ...lab.patients, queries }).run(lab.as(staffId), permissions);
}

const place = async (paise = 0, modeCode = 'cash') => {
  const patientPayments = paise ? [{ modeCode, amountPaise: paise }] : [];
  return (await lab.place(draftOf(await lab.register(), [TESTS.lipids], { patientPayments }))).patientInvoiceId;
};

describe('the day of a user', () => {
  test('shows the invoices they placed, the balance due on these, and the money they took less refunds', async () => {
    const yesterday = await place(50_000);
    lab.clock.set('2025-03-11T01:00:00+05:30');
    await place(10_000, 'upi');
    const cancelled = await place();
    await lab.cancel.execute(lab.as(), { patientInvoiceId: cancelled, reason: 'Left' });
    await lab.takePayment.execute(lab.as(), { patientInvoiceId: yesterday, modeCode: 'cash', amountPaise: 10_000 });
    await lab.giveRefund.execute(lab.as(), {
      patientInvoiceId: yesterday,
      modeCode: 'cash',
      amountPaise: 30_000,
      reason: 'Not done',
    });

    expect(await myDay([SEES.invoices, SEES.money])).toEqual({
      patientInvoicesMade: 2,
      stillOwed: { paise: 50_000, patientInvoices: 1 },
      collected: { paise: -10_000, byMode: { cash: -20_000, upi: 10_000 } },
    });
    expect(await myDay([SEES.money], CHITRA)).toEqual({ collected: { paise: 0, byMode: {} } });
    expect(await myDay([])).toEqual({});
  });

  test('counts each report and each test once, on the lab’s date', async () => {
    lab.clock.set('2025-03-11T20:00:00+05:30');
    const patientInvoiceId = await place();
    const [order] = lab.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId);
    const labTestId = order?.tests[0]?.id ?? '';
    const { lab: records } = lab.store.tx;

    const made = (at: string, staffId = ASHA) => ({
      id: lab.ids.next(),
      staffId,
      occurredAt: new Date(at).toISOString(),
      labBusinessDay: '2025-03-11',
    });
    const released = (at: string, mode: 'auto' | 'approved'): LabTestRecord => ({
      ...made(at),
      type: 'LabTestReleased',
      labTestId,
      after: null,
      mode,
      results: [],
      remark: '',
      patientInvoiceReportSignatories: [],
    });
    const handedOver = (at: string, document: 'patient-invoice' | 'patient-invoice-report') =>
      records.addPatientInvoiceHandover({
        ...made(at),
        patientInvoiceId,
        document,
        how: 'printed',
        tests: [],
        phone: null,
        balanceDuePaise: 0,
        goAheadReason: null,
      });

    // None of these count: two are from yesterday evening, an approval isn't a submission and an invoice isn't a report.
    records.addRecord(released('2025-03-10T23:30:00+05:30', 'auto'));
    records.addRecord(released('2025-03-11T10:00:00+05:30', 'approved'));
    handedOver('2025-03-10T23:30:00+05:30', 'patient-invoice-report');
    handedOver('2025-03-11T10:00:00+05:30', 'patient-invoice');
    expect(await myDay([SEES.reports, SEES.results])).toEqual({ reportsHandedOver: 0, resultsEntered: 0 });

    records.addRecord(released('2025-03-11T00:30:00+05:30', 'auto'));
    records.addRecord({ ...made('2025-03-11T11:00:00+05:30'), type: 'LabTestSubmitted', labTestId, after: null });
    handedOver('2025-03-11T00:30:00+05:30', 'patient-invoice-report');
    handedOver('2025-03-11T12:00:00+05:30', 'patient-invoice-report');
    expect(await myDay([SEES.reports, SEES.results])).toEqual({ reportsHandedOver: 1, resultsEntered: 1 });
  });
});
