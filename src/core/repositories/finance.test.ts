/*
 * Checks how finance records are stored and read back: drawer movements, counts, voids, vendor
 * entries and collection statements. Each test gets a store opened just for it and expects to find
 * no earlier records there. The small builders below make complete records from a key and a time,
 * so that a test spells out only the fields it is about. Payments, refunds and cancellations are
 * written through the patient invoice repository and then read through `finance`, so both have to
 * work on the same database.
 */
import { type StoredVoucherEntry, stateOf } from '@orvane/application';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { CATEGORIES, invoicingSetup } from '../../../packages/application/test/small-lab.ts';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { saveDirectory } from './directory.ts';
import { cancellation, DAY, invoice, patient, payment, refund } from './records.fixture.ts';
import { saveInvoicingSetup } from './snapshots.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

/**
 * Most records are made on this computer. The other one serves to show which queries filter by
 * computer and which don't.
 */
const HERE = 'counter-1';
const THERE = 'counter-2';
/**
 * Turns a time of day into a full UTC time: '09:30' becomes '2026-11-08T09:30:00.000Z'.
 */
const at = (time: string) => `2026-11-08T${time}:00.000Z`;
/**
 * The fields that the finance records have in common. The business day is the same whatever the
 * time, so tests can move a record within the day freely.
 */
const made = (key: string, time: string, labComputerId = HERE) => ({
  id: key,
  labId: 'lab',
  labComputerId,
  staffId: 'asha',
  at: at(time),
  labBusinessDay: DAY,
});

/**
 * By default this is a cash expense of 100 paise paid from the drawer. `details` comes last, so it
 * can replace any field, including those from `made`.
 */
const entry = (key: string, time: string, details: Partial<StoredVoucherEntry> = {}): StoredVoucherEntry => ({
  ...made(key, time),
  kind: 'expense',
  categoryId: 'rent',
  payee: 'Owner',
  amountPaise: 100,
  modeCode: 'cash',
  drawer: true,
  note: null,
  vendorId: null,
  ...details,
});
/**
 * `key` is the id of the void itself, and `targetId` is the id of the entry it cancels. That
 * allows several voids of one entry.
 */
const voidOf = (key: string, targetId: string, time: string, reason: string) => ({
  ...made(key, time),
  target: 'voucher-entry' as const,
  targetId,
  reason,
});
const count = (key: string, time: string, countedPaise: number) => ({
  ...made(key, time),
  expectedPaise: 0,
  countedPaise,
  reason: null,
  checkedById: null,
});

// The period starts just after 09:00 and ends with 11:00. Payments at 09:00 and 11:01 fall outside
// it; the payment on the other computer, the one by UPI, the entry outside the drawer and the
// voided entry don't count either.
test('only a drawer’s own cash changes its balance, from the last count until now', () => {
  const { finance, tx } = store;
  const money = tx.patientInvoices;
  // The invoice 'i1' is never stored in this test. The drawer query reads the events alone, so it
  // doesn't need the invoice.
  const cash = (key: string, time: string, details = {}) =>
    money.addPatientInvoiceEvent(payment(key, 'i1', { occurredAt: at(time), amountPaise: 1, ...details }));
  finance.addEntry(entry('noted', '10:00', { note: 'November', amountPaise: 4 }));
  finance.addRemoval({ ...made('removed', '10:00'), amountPaise: 3, note: 'To the bank' });
  // Compared as plain text, 15:30 would come after the end of the period at 11:00. The refund is
  // found only if times are compared as instants.
  money.addPatientInvoiceEvent(refund('back', 'i1', { occurredAt: '2026-11-08T15:30:00+05:30', amountPaise: 2 })); // 10:00 in UTC
  cash('at the count', '09:00');
  cash('first', '09:30');
  cash('last', '11:00');
  cash('later', '11:01');
  cash('elsewhere', '10:00', { labComputerId: THERE });
  cash('online', '10:00', { modeCode: 'upi' });
  finance.addEntry(entry('outside', '10:00', { drawer: false }));
  finance.addEntry(entry('voided', '10:00'));
  // The void is made at 12:00, after the end of the period, and still removes the entry from it.
  // What counts is that a void exists, not when it was made.
  finance.addVoid(voidOf('v', 'voided', '12:00', 'Twice'));
  // A blank payee and an empty note leave nothing to show, so the details are expected to be null
  // rather than a space.
  finance.addEntry(entry('blank', '10:30', { kind: 'income', payee: ' ', note: '', amountPaise: 5 }));

  const moves = (after: string | null) => finance.drawerEventsSince(HERE, after, at('11:00'));
  // Three movements share the time 10:00. They come in the order of their sources, which is
  // invoice events, removals, then entries, although the expense was stored first.
  expect(moves(at('09:00'))).toEqual([
    { kind: 'payment', amountPaise: 1, at: at('09:30'), details: null },
    { kind: 'refund', amountPaise: 2, at: '2026-11-08T15:30:00+05:30', details: null },
    { kind: 'removal', amountPaise: 3, at: at('10:00'), details: 'To the bank' },
    { kind: 'expense', amountPaise: 4, at: at('10:00'), details: 'Owner · November' },
    { kind: 'income', amountPaise: 5, at: at('10:30'), details: null },
    { kind: 'payment', amountPaise: 1, at: at('11:00'), details: null },
  ]);
  // Without a start, the payment at 09:00 is included too, so six movements become seven.
  expect(moves(null)).toHaveLength(7);
});

test('the latest count is the one with the latest time, or the one stored later if both have the same time', () => {
  const { finance } = store;
  expect(finance.lastCount(HERE)).toBeNull();
  // 'b' and 'a' have the same time, and 'a' is stored after 'b', so it wins. 'old' is stored last
  // of all but has an earlier time, which shows that the storing order only settles ties.
  for (const [key, time, paise] of [
    ['b', '10:00', 1],
    ['a', '10:00', 2],
    ['old', '09:00', 3],
  ] as const) {
    finance.addCount(count(key, time, paise));
  }
  // No staff directory is stored in this test, so `countedBy` stays the staff id.
  expect(finance.lastCount(HERE)).toEqual({
    id: 'a',
    labComputerId: HERE,
    at: at('10:00'),
    expectedPaise: 0,
    countedPaise: 2,
    reason: null,
    countedBy: 'asha',
    checkedBy: null,
  });
  // The limit itself is excluded: both counts at 10:00 drop out, which leaves the one at 09:00.
  expect(finance.lastCount(HERE, at('10:00'))?.id).toBe('old');
  expect(finance.lastCount(THERE)).toBeNull();
  // The start is excluded and the end is included, so 'old' is missing. The two counts with the
  // same time come in the order in which they were stored.
  expect(finance.countsSince(HERE, at('09:00'), at('10:00')).map(({ id }) => id)).toEqual(['b', 'a']);
});

test('a count names the people who have left, since the window only has the names of active staff', () => {
  const { finance, db } = store;
  const person = (id: string, deactivatedAt: string | null) => ({ id, name: `${id}’s name`, deactivatedAt, permissions: [] });
  // Asha leaves at 12:00, after both counts, and is still shown by name. Only the fact that she
  // has left matters, not when. Binu is active and stays an id.
  const staff = [person('asha', at('12:00')), person('binu', null)];
  saveDirectory(db, { version: '1', staff, settings: { offlineDays: 7, lockMinutes: 10 } });
  finance.addCount({ ...count('a', '10:00', 1), checkedById: 'binu' });
  finance.addCount({ ...count('b', '11:00', 1), staffId: 'binu', checkedById: 'asha' });
  expect(finance.countsSince(HERE, null, at('11:00'))).toMatchObject([
    { countedBy: 'asha’s name', checkedBy: 'binu' },
    { countedBy: 'binu', checkedBy: 'asha’s name' },
  ]);
});

test('the first of two voids counts, even if it arrived before its entry', () => {
  const { finance, db } = store;
  saveInvoicingSetup(db, invoicingSetup);
  // The voids are stored before their entry and in reverse order of time, as can happen when
  // records arrive from other computers.
  finance.addVoid(voidOf('b', 'e1', '11:00', 'Second'));
  finance.addVoid(voidOf('a', 'e1', '10:00', 'First'));
  // Stored before 'e1' but recorded an hour later, so it comes second in the list for the day. It
  // also shows that the list includes entries from other computers.
  finance.addEntry(entry('e2', '09:00', { labComputerId: THERE, categoryId: CATEGORIES.rent }));
  // The category 'rent' from the builder is not an id in the saved setup, which is why the name is
  // expected to be empty.
  finance.addEntry(entry('e1', '08:00', { vendorId: 'v' }));
  expect(finance.voidOf('voucher-entry', 'e1')).toEqual(voidOf('a', 'e1', '10:00', 'First'));
  expect(finance.entriesForDay(DAY)).toMatchObject([
    { id: 'e1', categoryName: '', drawer: true, void: { reason: 'First', at: at('10:00') } },
    { id: 'e2', categoryName: 'Rent', void: null },
  ]);
  const target = { labComputerId: HERE, at: at('08:00'), drawer: true, opening: false, vendorId: 'v' };
  expect(finance.voidTarget('voucher-entry', 'e1')).toEqual(target);
  // The same id is looked up only in the table of the given kind, so 'e1' is not found among the
  // vendor entries.
  expect([finance.holds('voucher-entry', 'e1'), finance.holds('vendor-entry', 'e1')]).toEqual([true, false]);
});

test('a vendor entry keeps the fields of its kind', () => {
  const { finance, db } = store;
  // An opening balance has an `asOf` day in place of a business day, so the business day is taken
  // out of the common fields.
  const { labBusinessDay: _day, ...opened } = made('o', '10:00');
  const amount = { vendorId: 'v', amountPaise: 5, note: null };
  finance.addVendorEntry({ ...opened, ...amount, type: 'vendor-opening-balance', asOf: DAY });
  finance.addVendorEntry({ ...made('i', '10:00'), ...amount, type: 'vendor-invoice', forTests: false });
  // Reads the table directly to tell null from 0: `forTests: false` has to be stored as 0, because
  // null stands for a missing value.
  expect(db.prepare('SELECT id, as_of, lab_business_day AS day, for_tests FROM vendor_entry').all()).toEqual([
    { id: 'o', as_of: DAY, day: null, for_tests: null },
    { id: 'i', as_of: null, day: DAY, for_tests: 0 },
  ]);
  const target = { labComputerId: HERE, at: at('10:00'), drawer: false, opening: true, vendorId: null };
  expect(finance.voidTarget('vendor-entry', 'o')).toEqual(target);
  expect(finance.voidTarget('vendor-entry', 'unknown')).toBeNull();
});

describe('the records of a collection statement', () => {
  // Months before the period, so an invoice placed then can only be found through a later event.
  const long = '2026-05-01T09:00:00.000Z';
  const place = (key: string, details = {}) =>
    store.tx.patientInvoices.savePatientInvoice(invoice(key, { placedAt: long, ...details }));
  const from = at('09:00');
  const to = at('18:00');
  // Sorted, so that these checks are about which records are included and not about their order.
  const ids = (rows: { id: string }[]) => rows.map(row => row.id).sort();

  test('include every invoice that changed in the period, with all its payments', () => {
    const { patientInvoices } = store.tx;
    for (const key of ['untouched', 'paid', 'refunded', 'refunded there', 'cancelled', 'cancelled there first']) place(key);
    place('placed', { placedAt: from, labComputerId: THERE });
    // This payment is older than the period but is still expected, because another payment of the
    // same invoice falls within it.
    patientInvoices.addPatientInvoiceEvent(payment('p0', 'paid', { occurredAt: long }));
    patientInvoices.addPatientInvoiceEvent(payment('p1', 'paid', { occurredAt: to, labComputerId: THERE }));
    patientInvoices.addPatientInvoiceEvent(refund('r1', 'refunded', { occurredAt: to }));
    patientInvoices.addPatientInvoiceEvent(refund('r2', 'refunded there', { occurredAt: to, labComputerId: THERE }));
    patientInvoices.addPatientInvoiceEvent(refund('r3', 'refunded', { occurredAt: long }));
    // No invoice with this id is stored, so the refund has to be missing from the statement of the
    // whole lab.
    patientInvoices.addPatientInvoiceEvent(refund('r4', 'not held', { occurredAt: to, labComputerId: THERE }));
    patientInvoices.addPatientInvoiceEvent(cancellation('c1', 'cancelled', { occurredAt: to, reason: 'Twice' }));
    patientInvoices.addPatientInvoiceEvent(cancellation('c3', 'cancelled there first', { occurredAt: to }));
    // Stored after 'c3' but made earlier and on the other computer. It is the cancellation that
    // counts, so the invoice is missing from the statement of this computer and present in that of
    // the lab.
    patientInvoices.addPatientInvoiceEvent(
      cancellation('c2', 'cancelled there first', { occurredAt: from, labComputerId: THERE }),
    );

    const here = store.finance.localStatementRecords(HERE, from, to);
    expect(ids(here.patientInvoices)).toEqual(['cancelled', 'paid', 'placed', 'refunded']);
    expect([ids(here.patientPayments), ids(here.patientRefunds)]).toEqual([['p0', 'p1'], ['r1']]);
    const lab = store.finance.localLabStatementRecords(from, to);
    expect(ids(lab.patientInvoices)).toEqual([
      'cancelled',
      'cancelled there first',
      'paid',
      'placed',
      'refunded',
      'refunded there',
    ]);
    expect(ids(lab.patientRefunds)).toEqual(['r1', 'r2']);
    const twice = lab.patientInvoices.find(({ id }) => id === 'cancelled there first');
    expect(twice?.cancellation).toMatchObject({ at: from, labComputerId: THERE });
  });

  test('show an invoice with its decided discount, and with the names stored here', () => {
    store.tx.patients.save(patient('patient', { name: 'Meera' }));
    // The total comes from 50,000 − 10,000 = 40,000, plus 10% tax of 4,000. Without the discount
    // the tax is 5,000 and the total 55,000, as expected below for the refused one.
    const figures = { discountPaise: 10_000, taxRateBp: 1000, taxPaise: 4000, totalPaise: 44_000 };
    place('refused', { placedAt: from, ...figures });
    place('client pays', { placedAt: from, patientId: 'unknown', clientId: 'unknown', clientPays: true, ...figures });
    // Both invoices get the same refusal, but the one whose client pays keeps its discount of
    // 10,000.
    for (const key of ['refused', 'client pays']) {
      const { amountPaise: _amount, modeCode: _mode, ...base } = payment(`${key} decision`, key);
      store.tx.patientInvoices.addPatientInvoiceEvent({ ...base, type: 'PatientInvoiceDiscountDecided', decision: 'refused' });
    }
    expect(store.finance.localStatementRecords(HERE, from, from).patientInvoices).toMatchObject([
      {
        discountPaise: 0,
        taxPaise: 5000,
        totalPaise: 55_000,
        patientName: 'Meera',
        clientName: null,
        items: [{ name: 'Blood sugar' }],
      },
      { discountPaise: 10_000, totalPaise: 44_000, patientName: '', clientName: '', staffName: '' },
    ]);
  });

  test('use the same discount decision as the invoice, even if two were made at the same time', () => {
    const { patientInvoices } = store.tx;
    place('i1', { placedAt: from, discountPaise: 10_000, totalPaise: 40_000, discountStatus: 'pending' });
    const { amountPaise: _amount, modeCode: _mode, ...base } = payment('', 'i1');
    // 'b' is stored first, so in storing order the refusal comes last, while sorting by id would
    // put it first. The refusal has to count, which gives 40,000 + 10,000 = 50,000.
    for (const [id, decision] of [
      ['b', 'approved'],
      ['a', 'refused'],
    ] as const) {
      patientInvoices.addPatientInvoiceEvent({ ...base, id, type: 'PatientInvoiceDiscountDecided', decision });
    }
    // Works out the total from the stored invoice and its events as well, so that the two ways of
    // reading can't drift apart unnoticed.
    const held = patientInvoices.findPatientInvoice('i1');
    expect(held && stateOf(held, patientInvoices.events('i1')).totalPaise).toBe(50_000);
    expect(store.finance.localLabStatementRecords(from, from).patientInvoices).toMatchObject([{ totalPaise: 50_000 }]);
  });

  test('are empty for a period in which nothing happened', () => {
    const none = { patientInvoices: [], patientPayments: [], patientRefunds: [], entries: [], counts: [], removals: [] };
    expect(store.finance.localLabStatementRecords(from, to)).toEqual(none);
  });
});
