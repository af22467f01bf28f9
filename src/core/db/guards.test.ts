/*
 * Checks the rules that the database itself enforces through triggers and constraints, whichever
 * code writes to it. Before each test a new store gets one invoice, `i1`, with a payment, an
 * order, a lab record and a handover, and one row in each of the other protected tables. The tests
 * then try changes that must fail, and look at which closed marks remain after new records and
 * after the server's answers. Refusals are recognized by a piece of the error message.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { AT, cancellation, change, collect, handover, invoice, order, payment, record } from '../repositories/records.fixture.ts';
import { openTestStore, type TestStore } from './testing.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
  const { patientInvoices, lab } = store.tx;
  patientInvoices.savePatientInvoice(invoice('i1'));
  // Stored without a computer, because a later test fills this in. With a computer already set,
  // that one permitted update would be refused too.
  patientInvoices.addPatientInvoiceEvent(payment('p1', 'i1', { labComputerId: null }));
  lab.saveOrder(order('o1', 'i1'));
  lab.addRecord(record('r1', 'o1-test', collect));
  lab.addChainChoice({
    id: 'c1',
    labTestId: 'o1-test',
    chosenHeadId: 'r1',
    supersededHeadIds: ['r2'],
    staffId: null,
    chosenAt: AT,
  });
  lab.addPatientInvoiceHandover(handover('h1', 'i1', ['o1-test']));
  // These rows are written as plain SQL with values by position, so a new or moved column in one
  // of these tables also changes this text.
  store.db.exec(`
    INSERT INTO voucher_entry VALUES ('e1', 'lab', 'pc', 'asha', '${AT}', 'expense', '2026-11-08', 'rent', 'Owner', 1, 'cash', 1, NULL, NULL);
    INSERT INTO voucher_entry_void VALUES ('v1', 'lab', 'pc', 'asha', '${AT}', 'e1', 'Twice', '2026-11-08');
    INSERT INTO vendor_entry VALUES ('e1', 'lab', 'pc', 'asha', '${AT}', 'vendor-invoice', 'v', '2026-11-08', NULL, 0, NULL, NULL, NULL, NULL, NULL, NULL);
    INSERT INTO vendor_entry_void VALUES ('v1', 'lab', 'pc', 'asha', '${AT}', 'e1', 'Twice', '2026-11-08');
    INSERT INTO cash_drawer_count VALUES ('n1', 'lab', 'pc', 'asha', '${AT}', 5, 5, NULL, NULL, '2026-11-08');
    INSERT INTO cash_drawer_removal VALUES ('m1', 'lab', 'pc', 'asha', '${AT}', 5, NULL, '2026-11-08');
    INSERT INTO flag VALUES ('f1', 'OVERPAID', 'money', 'patient-payment', 'p1', NULL, '{}', '${AT}');
    INSERT INTO flag_settlement VALUES ('s1', 'f1', 'asha', 'Seen', '${AT}', NULL);
    INSERT INTO patient_invoice_report_asset VALUES ('a1', 'image/png', x'00');`);
});
afterEach(() => store.close());

// Tables whose rows can't be changed, with the error code of each. A table comes before the tables that it refers to, so that the
// deletes succeed.
const ADD_ONLY = [
  ['patient_invoice_item', 'MONEY_RECORD_IMMUTABLE'],
  ['patient_invoice_event', 'MONEY_RECORD_IMMUTABLE'],
  ['patient_invoice', 'MONEY_RECORD_IMMUTABLE'],
  ['lab_test_chain_choice', 'LAB_TEST_LOG_IMMUTABLE'],
  ['lab_test_log', 'LAB_TEST_LOG_IMMUTABLE'],
  ['lab_test', 'LAB_TEST_LOG_IMMUTABLE'],
  ['patient_order', 'LAB_TEST_LOG_IMMUTABLE'],
  ['patient_invoice_handover', 'LAB_TEST_LOG_IMMUTABLE'],
  ['voucher_entry', 'ACCOUNT_RECORD_IMMUTABLE'],
  ['voucher_entry_void', 'ACCOUNT_RECORD_IMMUTABLE'],
  ['vendor_entry', 'ACCOUNT_RECORD_IMMUTABLE'],
  ['vendor_entry_void', 'ACCOUNT_RECORD_IMMUTABLE'],
  ['cash_drawer_count', 'ACCOUNT_RECORD_IMMUTABLE'],
  ['cash_drawer_removal', 'ACCOUNT_RECORD_IMMUTABLE'],
  ['flag', 'FLAG_RECORD_IMMUTABLE'],
  ['flag_settlement', 'FLAG_RECORD_IMMUTABLE'],
] as const;

// A delete trigger runs once for each row, so an empty table would refuse nothing. That is why the
// setup must put a row in each table of the list.
test('a stored record can’t be changed, and can be deleted only while old work is being removed', () => {
  const { db } = store;
  for (const [table, code] of ADD_ONLY) expect(() => db.exec(`DELETE FROM ${table}`), table).toThrow(code);
  // One row in `holding_removal` lifts the ban on deleting. It doesn't lift the ban on updating,
  // which the loop below checks.
  db.exec('INSERT INTO holding_removal VALUES (1)');
  for (const [table, code] of ADD_ONLY) {
    // Runs before the delete, because an update without rows fires no trigger. `id = id` changes
    // no value, yet it still counts as an update.
    expect(() => db.exec(`UPDATE ${table} SET id = id`), table).toThrow(code);
    db.exec(`DELETE FROM ${table}`);
  }
  // Report assets are stricter than the tables above: the row in `holding_removal` is still there,
  // and even the delete is refused.
  expect(() => db.exec('UPDATE patient_invoice_report_asset SET id = id')).toThrow('LAB_TEST_LOG_IMMUTABLE');
  expect(() => db.exec('DELETE FROM patient_invoice_report_asset')).toThrow('LAB_TEST_LOG_IMMUTABLE');
});

// The second payment `p1` has another amount, so this also shows that a repeated id neither
// overwrites the stored record nor is silently skipped.
test('a record with an id that is already stored is refused', () => {
  expect(() => store.tx.patientInvoices.addPatientInvoiceEvent(payment('p1', 'i1', { amountPaise: 1 }))).toThrow('UNIQUE');
  expect(() => store.tx.patientInvoices.savePatientInvoice(invoice('i1'))).toThrow('UNIQUE');
});

test('a money record’s missing computer can be filled in once, and nothing else can change with it', () => {
  const { db } = store;
  // Needs no WHERE, because `p1` is the only money record. It returns a function, so that `expect`
  // can catch the error.
  const fill = (set: string) => () => db.exec(`UPDATE patient_invoice_event SET ${set}`);
  // The refused statement changes nothing, so the computer is still NULL for the next step. After
  // that step it is `pc`, and even a lone change to `other` fails.
  expect(fill("lab_computer_id = 'pc', amount_paise = 1")).toThrow('MONEY_RECORD_IMMUTABLE');
  fill("lab_computer_id = 'pc'")();
  expect(fill("lab_computer_id = 'other'")).toThrow('MONEY_RECORD_IMMUTABLE');
});

describe('the closed mark of an invoice', () => {
  const marks = () => store.db.prepare<[], string>('SELECT patient_invoice_id FROM lab_patient_invoice_closed').pluck().all();
  // Runs after the outer `beforeEach`. Marks set before those records would be lost, because
  // adding records removes them. No invoice `i2` is stored; its mark shows that other invoices are
  // left alone.
  beforeEach(() => store.db.exec("INSERT INTO lab_patient_invoice_closed VALUES ('i1'), ('i2')"));

  // Each record leads to `i1`, either directly or through its test: `r2` belongs to `o1-test`,
  // which belongs to order `o1` of invoice `i1`.
  test.each<[string, () => void]>([
    ['an order', () => store.tx.lab.saveOrder(order('o2', 'i1'))],
    ['a lab record', () => store.tx.lab.addRecord(record('r2', 'o1-test', collect))],
    ['a money record', () => store.tx.patientInvoices.addPatientInvoiceEvent(cancellation('p2', 'i1'))],
    ['a handover', () => store.tx.lab.addPatientInvoiceHandover(handover('h2', 'i1', []))],
    [
      'a choice of chains',
      () =>
        store.tx.lab.addChainChoice({
          id: 'c2',
          labTestId: 'o1-test',
          chosenHeadId: 'r1',
          supersededHeadIds: ['r2'],
          staffId: 'asha',
          chosenAt: AT,
        }),
    ],
  ])('is removed when %s is added to the invoice', (_, add) => {
    add();
    expect(marks()).toEqual(['i2']);
  });

  // The kind decides where the id is looked up. `p1` leads to `i1` through the payment, but a
  // `patient` with the id `i1` touches no mark. An id that isn't stored removes nothing, and a
  // flag removes all marks.
  test.each([
    ['patient-invoice', 'i1', ['i2']],
    ['patient-payment', 'p1', ['i2']],
    ['patient-order', 'o1', ['i2']],
    ['lab-test-log', 'r1', ['i2']],
    ['patient-invoice-handover', 'h1', ['i2']],
    ['patient-refund', 'not held', ['i1', 'i2']],
    ['patient', 'i1', ['i1', 'i2']],
    ['voucher-entry', 'e1', ['i1', 'i2']],
    ['flag', 'f1', []],
  ] as const)('when the server has accepted or refused a %s with the id %s, the marks left are %j', (kind, id, left) => {
    // A refused change stays in the outbox with a new status, while an accepted one is deleted
    // from it. Both must have the same effect on the marks.
    for (const answer of ["UPDATE outbox SET status = 'refused'", 'DELETE FROM outbox']) {
      store.tx.changes.append(change('x', kind, id));
      store.db.exec(answer);
      expect(marks(), answer).toEqual(left);
      // The order matters: deleting from the outbox can itself remove marks, so they are put back
      // afterwards. `OR IGNORE` skips those that are still there.
      store.db.exec("DELETE FROM outbox; INSERT OR IGNORE INTO lab_patient_invoice_closed VALUES ('i1'), ('i2')");
    }
  });
});

// The rows are a copy of voucher `e1` with the amount 0, a vendor invoice with little more than an
// amount, an opening balance with both `as_of` and `lab_business_day`, and a login whose username
// has a capital letter.
test.each([
  [
    "INSERT INTO voucher_entry SELECT 'e2', lab_id, lab_computer_id, staff_id, recorded_at, kind, lab_business_day, category_id, payee, 0, mode_code, drawer, note, vendor_id FROM voucher_entry",
  ],
  [
    "INSERT INTO vendor_entry (id, lab_id, lab_computer_id, staff_id, recorded_at, type, vendor_id, amount_paise) VALUES ('e2', 'l', 'c', 's', 'a', 'vendor-invoice', 'v', 5)",
  ],
  [
    "INSERT INTO vendor_entry (id, lab_id, lab_computer_id, staff_id, recorded_at, type, vendor_id, amount_paise, as_of, lab_business_day) VALUES ('e2', 'l', 'c', 's', 'a', 'vendor-opening-balance', 'v', 5, 'd', 'd')",
  ],
  ["INSERT INTO local_login (staff_id, username, password_hash, last_online_login_at) VALUES ('s', 'Asha', 'h', 'a')"],
])('a CHECK constraint refuses %s', sql => {
  // Matching `CHECK` matters, because a missing required value would fail with a `NOT NULL`
  // message instead and prove nothing about these rules.
  expect(() => store.db.exec(sql)).toThrow('CHECK');
});
