/*
 * Places invoices in a test lab with an SQL store and checks what is stored and queued, how the
 * numbers run, and that a refusal leaves no trace. `beforeEach` opens a new lab with one
 * registered patient, and the tests share both through `lab` and `patientId`. Some tests replace a
 * member of `lab.counter` before placing, to watch one step, delay it or make it fail.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { afterAMinute, draftOf, expectRefusal, type LabSetup, openTestLab, type TestLab } from '../../test/lab.ts';
import { ASHA, CHANNELS, CHECKUP, CLIENTS, COUNTER, id, LAB, OTHER_LAB, TESTS } from '../../test/small-lab.ts';
import type { PatientInvoiceDraft } from './draft.ts';

let lab: TestLab;
let patientId: string;

/**
 * Overwrites the shared variables, so a test that calls this again must close the current lab
 * first; `afterEach` closes only the latest one.
 */
async function open(setup?: LabSetup) {
  lab = openTestLab(setup);
  patientId = await lab.register();
}

beforeEach(() => open());
afterEach(() => lab.close());

const cash = (amountPaise: number) => ({ modeCode: 'cash', amountPaise });
/**
 * Drops exactly one entry, so it fits only tests that register no second patient.
 */
const sent = () => lab.store.outbox.pending().slice(1); // without the patient's registration

describe('placing an invoice', () => {
  test('stores the invoice, its payments and an outbox entry for each, all with the same time and in one unit', async () => {
    const patientPayments = [cash(10_000), { modeCode: 'upi', amountPaise: 5000 }];
    const placed = await lab.place(draftOf(patientId, [TESTS.haemoglobin, CHECKUP], { patientPayments, tags: ['camp'] }));
    // The items cost 15,000 + 20,000 = 35,000 paise, and the payments of 10,000 and 5000 leave
    // 20,000. The number joins the invoice code, the lab's day and local time (04:30 UTC is 10:00
    // there) and the day's sequence.
    expect(placed).toMatchObject({ number: 'C1-100325-1000-001', balanceDuePaise: 20_000, discountStatus: 'none' });

    const { tx, db } = lab.store;
    const stored = tx.patientInvoices.findPatientInvoice(placed.patientInvoiceId);
    const placedAt = '2025-03-10T04:30:00.000Z';
    expect(stored).toMatchObject({
      labId: LAB,
      labComputerId: COUNTER,
      staffId: ASHA,
      placedAt,
      labBusinessDay: '2025-03-10',
      totalPaise: 35_000,
      tags: ['camp'],
      items: [{ itemId: TESTS.haemoglobin }, { itemId: CHECKUP, kind: 'package' }],
    });
    expect(tx.patientInvoices.events(placed.patientInvoiceId)).toMatchObject([
      { type: 'PatientPaymentTaken', amountPaise: 10_000, modeCode: 'cash', occurredAt: placedAt, labComputerId: COUNTER },
      { type: 'PatientPaymentTaken', amountPaise: 5000, modeCode: 'upi', occurredAt: placedAt },
    ]);

    // Removes the fields that come from the id, the context and the clock. What is left must match
    // the payload of the queued change.
    const { id: _id, labId: _labId, labComputerId: _computer, staffId: _staff, placedAt: _at, ...payload } = stored ?? {};
    // The order matters: the invoice goes first, then its lab order, then the payments in the
    // order of the draft.
    expect(sent().map(({ type, baseVersion, occurredAt }) => [type, baseVersion, occurredAt])).toEqual([
      ['PatientInvoiceIssued', 0, placedAt],
      ['PatientOrderOpened', 0, placedAt],
      ['PatientPaymentTaken', 0, placedAt],
      ['PatientPaymentTaken', 0, placedAt],
    ]);
    expect(sent()[0]).toMatchObject({ aggregateType: 'patient-invoice', aggregateId: placed.patientInvoiceId, payload });
    // One unit is the patient's registration; the other holds all four entries of the invoice.
    expect(db.prepare('SELECT count(DISTINCT unit_id) AS units FROM outbox').get()).toEqual({ units: 2 });
  });

  test('gives the laboratory the stored invoice, and the patient’s sex and age on that day', async () => {
    const opened: unknown[] = [];
    // Replaces the step that opens the lab order, to record what it is given.
    lab.counter.openPatientOrder = (_tx, { patientInvoice, patient, now }) =>
      opened.push([patientInvoice.number, patient, now.toISOString()]);
    // Shortly after midnight in the lab, on the patient's 35th birthday.
    lab.clock.set('2025-03-11T00:10:00+05:30');
    const born = await lab.register({ age: undefined, birth: { year: 1990, month: 3, day: 11 } });
    await lab.place(draftOf(born, [TESTS.urine]));
    // In UTC it is still 10 March, when the patient is 34. The age of 35 and the 110325 in the
    // number show that the lab's own day is used.
    expect(opened).toEqual([
      ['C1-110325-0010-001', { sex: 'male', age: { value: 35, unit: 'years' } }, '2025-03-10T18:40:00.000Z'],
    ]);
  });

  test('numbers the invoices of each lab day from 1', async () => {
    const number = async () => (await lab.place(draftOf(patientId, [TESTS.urine]))).number;
    lab.clock.set('2025-02-03T23:59:30+05:30');
    expect([await number(), await number()]).toEqual(['C1-030225-2359-001', 'C1-030225-2359-002']);
    // Takes the clock from 23:59:30 past midnight, so the next invoice belongs to a new day and
    // starts again at 001.
    lab.clock.tick();
    expect(await number()).toBe('C1-040225-0000-001');
  });

  test('continues after the highest number on this computer if the stored counter was lost', async () => {
    await lab.place(draftOf(patientId, [TESTS.urine]));
    await lab.place(draftOf(patientId, [TESTS.urine]));
    // With the counter gone, only the stored invoices 001 and 002 can tell that 003 is next.
    lab.store.db.exec('DELETE FROM patient_invoice_counter');
    expect((await lab.place(draftOf(patientId, [TESTS.urine]))).number).toMatch(/-003$/);
  });

  test('leaves no balance if a client pays, and marks a large discount as pending', async () => {
    const client = { patientInvoiceChannelId: CHANNELS.hospitals, clientId: CLIENTS.hospital };
    // The client's price of 54,000 plus the channel's service charge of 5000 gives 59,000. The
    // patient owes none of it, although nothing was paid.
    expect(await lab.place(draftOf(patientId, [TESTS.lipids], client))).toMatchObject({
      totals: { totalPaise: 59_000 },
      balanceDuePaise: 0,
    });
    const discount = { kind: 'percent', basisPoints: 5000, reasonCode: null, note: null } as const;
    // Half of 60,000 is 30,000. A pending discount is already taken off the balance.
    expect(await lab.place(draftOf(patientId, [TESTS.lipids], { discount }))).toMatchObject({
      balanceDuePaise: 30_000,
      discountStatus: 'pending',
    });
  });

  test('uses the time at which its transaction starts, so that no drawer count misses its payments', async () => {
    // Makes the unit of work start a minute after the call. The payment must then carry 04:31, not
    // the 04:30 at which `place` was called.
    lab.counter.uow = afterAMinute(lab, lab.store.unitOfWork);
    const { patientInvoiceId } = await lab.place(draftOf(patientId, [TESTS.urine], { patientPayments: [cash(12_000)] }));
    const [payment] = lab.store.tx.patientInvoices.events(patientInvoiceId);
    expect(payment?.occurredAt).toBe('2025-03-10T04:31:00.000Z');
  });
});

describe('a refused invoice writes nothing and uses no number', () => {
  const tab = 'Dr A\tMD';

  // Some rows have two faults, to fix which one is reported first: an unknown item before an
  // unknown mode, an unknown mode before a zero amount, and a bad amount before an unknown
  // patient. Urine costs 12,000, so 7000 + 5001 is one paisa too much, and a told total of 11,000
  // or 13,000 is refused whether the price rose or fell. The last rows cover a tab, a name of 101
  // characters, a control character and half a surrogate pair.
  test.each<[string, string[], Partial<PatientInvoiceDraft>]>([
    ['NO_ITEMS', [], {}],
    ['ITEM_NOT_FOUND', [TESTS.old], { patientPayments: [{ modeCode: 'bank', amountPaise: 1 }] }],
    ['PAYMENT_MODE_NOT_FOUND', [TESTS.urine], { patientPayments: [{ modeCode: 'bank', amountPaise: 0 }] }],
    ['PAYMENT_MODE_NOT_FOUND', [TESTS.urine], { patientPayments: [{ modeCode: 'cheque', amountPaise: 1 }] }],
    ['INVALID_AMOUNT', [TESTS.urine], { patientId: id(9), patientPayments: [cash(0)] }],
    ['INVALID_AMOUNT', [TESTS.urine], { patientPayments: [cash(0.5)] }],
    ['PATIENT_PAYMENT_EXCEEDS_BALANCE', [TESTS.urine], { patientPayments: [cash(7000), cash(5001)] }],
    ['PRICE_CHANGED', [TESTS.urine], { patientPayments: [cash(11_000)], toldTotalPaise: 11_000 }],
    ['PRICE_CHANGED', [TESTS.urine], { patientPayments: [cash(13_000)], toldTotalPaise: 13_000 }],
    ['PATIENT_NOT_FOUND', [TESTS.urine], { patientId: id(9) }],
    ['INVALID_INPUT', [TESTS.urine], { patientInvoiceDoctorName: tab }],
    ['INVALID_INPUT', [TESTS.urine], { tags: [tab] }],
    ['INVALID_INPUT', [TESTS.urine], { patientInvoiceDoctorName: 'x'.repeat(101) }],
    ['INVALID_INPUT', [TESTS.urine], { discount: { kind: 'amount', amountPaise: 1, reasonCode: null, note: '\u0007' } }],
    ['INVALID_INPUT', [TESTS.urine], { patientInvoiceDoctorName: 'half a pair \ud83d' }],
  ])('%s', async (code, items, fields) => {
    await expectRefusal(lab, code, () => lab.place(draftOf(patientId, items, fields)));
    // The next valid invoice still gets 001, so the refused one used no number.
    expect((await lab.place(draftOf(patientId, [TESTS.urine]))).number).toMatch(/-001$/);
  });

  test('for a patient of another lab', async () => {
    // The patient exists, but the caller belongs to another lab. The answer is the same as for an
    // unknown id.
    await expectRefusal(lab, 'PATIENT_NOT_FOUND', () =>
      lab.place(draftOf(patientId, [TESTS.urine]), { ...lab.as(), labId: OTHER_LAB }),
    );
  });

  test('when the lab order cannot be created', async () => {
    lab.counter.openPatientOrder = () => {
      throw new Error('No order');
    };
    // The order is opened after the invoice is saved, so equal rows show that the save was rolled
    // back.
    const before = lab.rows();
    await expect(lab.place(draftOf(patientId, [TESTS.urine], { patientPayments: [cash(1)] }))).rejects.toThrow('No order');
    expect(lab.rows()).toEqual(before);
  });

  // The first two rows lack a catalog as well, and their drafts have no items, yet the missing
  // setup or code is reported. The code `c1` is present but does not fit the required pattern.
  test.each<[string, LabSetup]>([
    ['NO_INVOICING_SETUP', { invoicing: null, catalog: null }],
    ['NO_INVOICE_CODE', { invoicing: { invoiceCode: null }, catalog: null }],
    ['NO_INVOICE_CODE', { invoicing: { invoiceCode: 'c1' } }],
    ['NO_CATALOG', { catalog: null }],
  ])('%s', async (code, setup) => {
    lab.close();
    await open(setup);
    // The last case needs an item, since an empty draft is refused before the catalog is read.
    await expectRefusal(lab, code, () => lab.place(draftOf(patientId, code === 'NO_CATALOG' ? [TESTS.urine] : [])));
  });
});
