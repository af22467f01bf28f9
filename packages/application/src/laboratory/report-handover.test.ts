/*
 * Exercises the command that records a handover of a report or an invoice, running against one
 * bench that all tests here share. Records, payments and outbox entries therefore pile up from
 * test to test, so every test places invoices of its own. A typical path is to place an order,
 * bring its test to release, call the handover and compare what it returns with the store.
 * Refusals are checked by error code, and amounts are in paise, so the invoice of 150 rupees
 * appears as 15,000.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBench, SECRET, type TestBench, value } from '../../test/bench.ts';
import { draftOf, expectRefusal } from '../../test/lab.ts';
import { ASHA, CHANNELS, CHITRA, CLIENTS, id, OTHER_LAB, TESTS } from '../../test/small-lab.ts';
import type { HandoverInput } from './report-handover.ts';

let bench: TestBench;
beforeAll(() => {
  bench = openBench();
});
afterAll(() => bench.close());

/**
 * The defaults describe a printed report without tests, which is refused with NO_TESTS. A caller
 * that expects a report to succeed must pass `tests`, and also a reason while a balance is due.
 */
const handOver = (patientInvoiceId: string, fields: Partial<HandoverInput> = {}, ctx = bench.as()) =>
  bench.handOver.execute(ctx, {
    patientInvoiceId,
    document: 'patient-invoice-report',
    how: 'printed',
    tests: [],
    phone: null,
    goAheadReason: null,
    ...fields,
  });

/** Places an unpaid invoice of 150 rupees and releases its haemoglobin test. */
async function released() {
  // `test` is the order's lookup function here and hides vitest's `test` inside this function.
  // Without an argument it gives the id of the order's single test.
  const { patientInvoiceId, test } = await bench.order();
  return { patientInvoiceId, labTestId: await bench.bring(test(), 'released') };
}

test('stores the document, the phone and the balance, together with one outbox entry', async () => {
  const { patientInvoiceId, labTestId } = await released();
  const tests = [{ labTestId, version: 1 }];
  const handover = await handOver(patientInvoiceId, {
    how: 'digital',
    tests,
    phone: '98765 43210',
    goAheadReason: ' Knows him ',
  });
  // What remains after removing these three fields must equal the payload in the outbox entry, so
  // the same object is compared with both.
  const { id: handoverId, staffId, occurredAt, ...payload } = handover;
  expect([staffId, occurredAt]).toEqual([ASHA, bench.clock.now().toISOString()]);
  expect(payload).toEqual({
    patientInvoiceId,
    labBusinessDay: '2025-03-10',
    document: 'patient-invoice-report',
    how: 'digital',
    tests,
    phone: '98765 43210',
    balanceDuePaise: 15_000,
    goAheadReason: 'Knows him',
  });
  expect(bench.store.tx.lab.patientInvoiceHandovers(patientInvoiceId)).toEqual([handover]);
  expect(bench.store.outbox.pending().at(-1)).toMatchObject({
    aggregateType: 'patient-invoice-handover',
    aggregateId: handoverId,
    type: 'PatientInvoiceHandedOver',
    baseVersion: 0,
    payload,
  });
});

test('a report needs released versions of its own tests and, while a balance is due, a reason', async () => {
  const { patientInvoiceId, labTestId } = await released();
  // This test exists and is released, but on another invoice. The refusal below thus comes from
  // the ownership check and not from an unknown id.
  const elsewhere = await released();
  const report = (version: number, fields: Partial<HandoverInput> = {}) =>
    handOver(patientInvoiceId, { tests: [{ labTestId, version }], goAheadReason: 'Old patient', ...fields });
  // Version 1 is the only released one, so 0 and 2 lie just outside the range on either side. The
  // reason of a space and a line break is trimmed to nothing and counts as missing. The tab inside
  // 'a\tb' survives trimming, so that reason gets past the check for a missing one and is refused
  // under another code.
  for (const [code, command] of [
    ['PATIENT_INVOICE_NOT_FOUND', () => handOver(id(5))],
    ['PATIENT_INVOICE_NOT_FOUND', () => handOver(patientInvoiceId, {}, { ...bench.as(), labId: OTHER_LAB })],
    ['NO_TESTS', () => handOver(patientInvoiceId)],
    ['TEST_NOT_FOUND', () => handOver(patientInvoiceId, { tests: [{ labTestId: elsewhere.labTestId, version: 1 }] })],
    ['NOT_RELEASED', () => report(0)],
    ['NOT_RELEASED', () => report(2)],
    ['GO_AHEAD_REASON_REQUIRED', () => report(1, { goAheadReason: ' \n' })],
    ['INVALID_INPUT', () => report(1, { goAheadReason: 'a\tb' })],
  ] as const) {
    await expectRefusal(bench, code, command);
  }
  // Paying the full 15,000 brings the balance to 0, after which the same report passes with no
  // reason.
  await bench.takePayment.execute(bench.as(), { patientInvoiceId, modeCode: 'cash', amountPaise: 15_000 });
  expect(await report(1, { goAheadReason: null })).toMatchObject({ balanceDuePaise: 0, goAheadReason: null });
});

test('an invoice can be handed over at any time, and a report that a client pays needs no reason', async () => {
  const { patientInvoiceId } = await bench.order();
  // The test isn't released yet. With an empty list there is no version to check, and the 15,000
  // due is stored without asking for a reason.
  expect(await handOver(patientInvoiceId, { document: 'patient-invoice' })).toMatchObject({ balanceDuePaise: 15_000, tests: [] });

  const client = { patientInvoiceChannelId: CHANNELS.hospitals, clientId: CLIENTS.hospital };
  const placed = await bench.place(draftOf(await bench.register(), [TESTS.haemoglobin], client));
  const [order] = bench.store.tx.lab.ordersOfPatientInvoice(placed.patientInvoiceId);
  const labTestId = await bench.bring(order?.tests[0]?.id ?? '', 'released');
  const handover = await handOver(placed.patientInvoiceId, { tests: [{ labTestId, version: 1 }] });
  expect(handover).toMatchObject({ balanceDuePaise: 0, goAheadReason: null });
});

test('a discount that waits for approval is not subtracted from the balance', async () => {
  // 2000 basis points are 20 percent, so the discount is 3,000 of 15,000 and the payment of 12,000
  // covers the rest. Placing the invoice reports 0 due because it counts the pending discount; the
  // handover reports 15,000 − 12,000 = 3,000.
  const discount = { kind: 'percent', basisPoints: 2000, reasonCode: null, note: null } as const;
  const patientPayments = [{ modeCode: 'cash', amountPaise: 12_000 }];
  const placed = await bench.place(draftOf(await bench.register(), [TESTS.haemoglobin], { discount, patientPayments }));
  const { patientInvoiceId, discountStatus, balanceDuePaise } = placed;
  expect([discountStatus, balanceDuePaise]).toEqual(['pending', 0]);
  expect(await handOver(patientInvoiceId, { document: 'patient-invoice' })).toMatchObject({ balanceDuePaise: 3000 });
});

test('a report is refused if two computers revised one of its tests independently', async () => {
  const { patientInvoiceId, labTestId } = await released();
  const screen = bench.seen(labTestId);
  const revision = { ...screen, results: [value('HB', '12')], remark: '', reason: 'Slip', secret: SECRET };
  const ours = await bench.revise.execute(bench.as(), revision);
  // The copy has a new id but is based on the same record as `ours`, so the two revisions conflict
  // and the test is split.
  await bench.pull({ ...ours, id: bench.ids.next(), staffId: CHITRA });
  // Version 1 was released before the split and is common to both sides. It is still refused,
  // because the check for a split runs before versions are compared.
  const tests = [{ labTestId, version: 1 }];
  await expectRefusal(bench, 'TEST_SPLIT', () => handOver(patientInvoiceId, { tests, goAheadReason: 'Old patient' }));
});
