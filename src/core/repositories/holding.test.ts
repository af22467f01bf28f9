/*
 * These tests store old and recent work in a fresh database, run the removal for a fixed time, and
 * count what is left. The helpers build an invoice with nothing left to do, and each test then
 * adds the one thing that should keep it, or checks what must survive its removal. The rest cover
 * the cash drawer's counts, vendor entries, day book entries, a wrong clock and the check whether
 * a record is stored here. Most tests save no lab computer identity, so no drawer count holds the
 * removal back.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { invoicingSetup } from '../../../packages/application/test/small-lab.ts';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { saveDirectory } from './directory.ts';
import { saveEarlierResults } from './earlier-results.ts';
import { holdsRecord } from './holding.ts';
import {
  change,
  collect,
  handover,
  invoice,
  order,
  patient,
  payment,
  record,
  refund,
  release,
  revise,
} from './records.fixture.ts';
import { saveInvoicingSetup } from './snapshots.ts';

const NOW = new Date('2026-11-08T09:00:00.000Z');
const OLD = '2026-04-08T09:00:00.000Z'; // seven months ago; the lab keeps six months
const RECENT = '2026-11-01T09:00:00.000Z';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

/**
 * Returns how many invoices, finance records and vendor entries were removed. Flags and voids of
 * day book entries are deleted too but not counted.
 */
const removed = () => store.holding.removeOld(NOW);
const rows = (table: string) => store.db.prepare<[], number>(`SELECT count(*) FROM ${table}`).pluck().get();

/** Stores a paid invoice whose only test is released. */
function closedInvoice(id = 'i1', at = OLD, details: Parameters<typeof invoice>[1] = {}) {
  // All records get ids that start with the invoice's id, for example `i1-paid`, `i1-released` and
  // `i1-given`. The tests use these ids to attach flags and changes. All the times equal `at`, so
  // the age of the whole group is that of the invoice, until a test adds a later record.
  const { patientInvoices, lab } = store.tx;
  patientInvoices.savePatientInvoice(invoice(id, { placedAt: at, ...details }));
  patientInvoices.addPatientInvoiceEvent(payment(`${id}-paid`, id, { occurredAt: at }));
  lab.saveOrder(order(`${id}-order`, id, { openedAt: at }));
  lab.addRecord(record(`${id}-collected`, `${id}-order-test`, collect, at));
  lab.addRecord(record(`${id}-released`, `${id}-order-test`, release(`${id}-collected`, '90'), at));
  lab.addPatientInvoiceHandover(handover(`${id}-given`, id, [`${id}-order-test`], { occurredAt: at }));
}

/**
 * Writes the rows directly, so the values must follow the column order of the tables. A settlement
 * gets 1 as `permitted`, which makes it count without waiting for the server.
 */
const flag = (id: string, on: string, settled: boolean, type = 'lab-test-log') => {
  store.db.prepare("INSERT INTO flag VALUES (?, 'LATE', 'lab', ?, ?, NULL, '{}', ?)").run(id, type, on, OLD);
  if (settled) store.db.prepare("INSERT INTO flag_settlement VALUES (?, ?, 'asha', 'Seen', ?, 1)").run(`${id}-settled`, id, OLD);
};

/**
 * Gives the computer an identity. With an invoice code it also counts as having a cash drawer;
 * with null it doesn't, unless it has taken or paid back money.
 */
function activate(invoiceCode: string | null) {
  store.labComputer.save({ labComputerId: 'counter-1', labId: 'lab', labName: 'City Lab', labComputerToken: 'secret' });
  saveInvoicingSetup(store.db, { ...invoicingSetup, invoiceCode });
}

/**
 * The count must carry the id that `activate` saves, because only this computer's own counts
 * matter for `latestOwnCount`.
 */
const count = (id: string, countedAt: string) =>
  store.finance.addCount({
    id,
    labId: 'lab',
    labComputerId: 'counter-1',
    staffId: 'asha',
    at: countedAt,
    expectedPaise: 0,
    countedPaise: 0,
    reason: null,
    checkedById: null,
    labBusinessDay: '2026-11-08',
  });

test('an old closed invoice is removed with all its records, and nothing else is', () => {
  closedInvoice();
  closedInvoice('i2', RECENT);
  // The flag names the record in upper case while the record's id is in lower case. The removal
  // compares ids in lower case, so it still finds the flag.
  flag('f1', 'I1-RELEASED', true);
  // A flag on a flag is found one step later: `i1-released` leads to `f1`, and `f1` leads to `f2`.
  // Both go, with their settlements, and only `f3` on the recent invoice stays.
  flag('f2', 'f1', true, 'flag');
  flag('f3', 'i2-released', true);
  store.db.exec("INSERT INTO lab_patient_invoice_closed VALUES ('i1')");
  expect(removed()).toEqual({ patientInvoices: 1, financeRecords: 0, vendorEntries: 0 });
  for (const table of ['patient_invoice', 'patient_invoice_item', 'patient_invoice_event', 'patient_order', 'lab_test']) {
    expect(rows(table), table).toBe(1);
  }
  // The two log records left are the collection and the release of `i2`.
  expect([rows('lab_test_log'), rows('patient_invoice_handover'), rows('lab_patient_invoice_closed')]).toEqual([2, 1, 0]);
  expect([rows('flag'), rows('flag_settlement'), rows('holding_removal')]).toEqual([1, 1, 0]);
  // Deleting is allowed only while `holding_removal` has a row. The removal takes its row away
  // again, so a plain delete must fail afterwards.
  expect(() => store.db.exec('DELETE FROM patient_invoice')).toThrow('MONEY_RECORD_IMMUTABLE');
});

// Each case adds a single obstacle to an invoice that would otherwise be removed. The added
// records are old as well, except in the last case, so that age alone can't be what keeps the
// invoice.
test.each<[string, () => void]>([
  [
    'a refund is due',
    () => store.tx.patientInvoices.addPatientInvoiceEvent(payment('p', 'i1', { occurredAt: OLD, amountPaise: 1 })),
  ],
  ['a test is unfinished', () => store.tx.lab.saveOrder(order('o2', 'i1', { openedAt: OLD }))],
  ['a record is unsent', () => store.tx.changes.append(change('c', 'lab-test-log', 'I1-Released'))],
  [
    'an unsent record depends on it',
    () => {
      // The refund `r` isn't stored here, so only `patientInvoiceId` in the change's payload links
      // it to the invoice. Again the case of the id differs.
      store.tx.changes.append(change('c', 'patient-refund', 'r', { patientInvoiceId: 'I1' }));
      // A refused change still counts as unsent, because the ids are read from the outbox whatever
      // the status.
      store.db.exec("UPDATE outbox SET status = 'refused'");
    },
  ],
  ['a flag on a record is open', () => flag('f1', 'I1-RELEASED', false)],
  [
    'a settled flag has an open flag on it',
    () => {
      // The open flag is on `f1` and not on the release itself. The invoice stays only if the open
      // state of `f2` is carried through `f1` down to the record.
      flag('f1', 'i1-released', true);
      flag('f2', 'f1', false, 'flag');
    },
  ],
  ['a report went out lately', () => store.tx.lab.addPatientInvoiceHandover(handover('h2', 'i1', [], { occurredAt: RECENT }))],
])('an old invoice stays while %s', (_, open) => {
  // The invoice must exist before `open` runs, because the added records refer to it.
  closedInvoice();
  open();
  expect(removed().patientInvoices).toBe(0);
  expect(rows('patient_invoice')).toBe(1);
});

describe('records that the drawer’s balance needs', () => {
  test('are all kept if the drawer was never counted', () => {
    closedInvoice();
    activate('R1');
    expect(store.holding.latestOwnCount()).toBe('never');
    expect(removed().patientInvoices).toBe(0);
  });

  test('are kept since the latest count, however old they are', () => {
    closedInvoice();
    activate('R1');
    // This count is older than the invoice, so the invoice's payment came after it and the balance
    // still needs it. The count itself stays too, because it isn't strictly older than the limit
    // that it sets.
    count('n1', '2026-02-08T09:00:00.000Z');
    expect(removed()).toMatchObject({ patientInvoices: 0, financeRecords: 0 });
    // After the new count the six months decide again, and both the invoice and the first count
    // are older than that. The one finance record removed is the count `n1`.
    count('n2', RECENT);
    expect(removed()).toMatchObject({ patientInvoices: 1, financeRecords: 1 });
  });

  test('are removed on a computer without a drawer', () => {
    activate(null);
    expect(store.holding.latestOwnCount()).toBeNull();
    // One invoice event from this computer is enough to show that it handles money, even without
    // an invoice code.
    store.tx.patientInvoices.addPatientInvoiceEvent(refund('r', 'i1'));
    expect(store.holding.latestOwnCount()).toBe('never');
  });
});

test('a lab that keeps everything loses only vendor entries that were sent', () => {
  closedInvoice();
  // With null for `keepMonths` there is no cutoff, so the removal ends after the vendor entries,
  // and the old invoice stays.
  const settings = { offlineDays: 7, lockMinutes: 5, keepMonths: null };
  saveDirectory(store.db, { version: '1', staff: [], settings });
  const made = { labId: 'lab', labComputerId: 'counter-1', staffId: 'asha', at: RECENT, labBusinessDay: '2026-11-01' };
  for (const id of ['sent', 'waiting']) {
    store.finance.addVendorEntry({ ...made, id, type: 'vendor-invoice', vendorId: 'v', amountPaise: 5, note: null });
    store.finance.addVoid({ ...made, id: `${id}-void`, target: 'vendor-entry', targetId: id, reason: 'Twice' });
  }
  // One change protects two rows: its own id names the void, and the payload names the entry. The
  // two removed are therefore `sent` and `sent-void`. Their recent time doesn't matter, because
  // vendor entries go as soon as they are sent.
  store.tx.changes.append(change('c', 'vendor-entry-void', 'Waiting-Void', { vendorEntryId: 'WAITING' }));
  expect(removed()).toEqual({ patientInvoices: 0, financeRecords: 0, vendorEntries: 2 });
  expect(store.db.prepare('SELECT id FROM vendor_entry UNION SELECT id FROM vendor_entry_void').all()).toEqual([
    { id: 'waiting' },
    { id: 'waiting-void' },
  ]);
});

test('the days of removed visits stay known, and the patient’s earlier results must be fetched again', () => {
  for (const id of ['ravi', 'devi']) store.tx.patients.save(patient(id));
  const visits = {
    i1: ['ravi', '2026-03-02'],
    i2: ['ravi', '2026-04-01'],
    i3: ['ravi', '2026-11-01'],
    i4: ['devi', '2026-04-08'],
  };
  for (const [id, [patientId = '', labBusinessDay = '']] of Object.entries(visits)) {
    closedInvoice(id, `${labBusinessDay}T09:00:00.000Z`, { patientId, labBusinessDay });
  }
  store.db.exec("INSERT INTO patient_earlier_results_fetched VALUES ('ravi'), ('other')");
  expect(removed().patientInvoices).toBe(3);
  // The last day of `ravi` comes from the visit that is still stored, and that of `devi` from the
  // days kept when the only visit was removed.
  expect(store.tx.patients.list({ limit: 2 }).map(({ lastVisitDay }) => lastVisitDay)).toEqual(['2026-11-01', '2026-04-08']);
  const page = { now: NOW, sloAtRiskPercent: 80, today: '2026-11-08', limit: 10, offset: 0 };
  expect(store.labLists.patientRecord({ ...page, patientId: 'ravi' })).toMatchObject({
    patient: { firstVisitDay: '2026-03-02', visits: 1 },
    olderOnServer: true,
  });
  // The mark that earlier results were fetched is dropped for `ravi`, because results have since
  // been removed here. The mark of a patient without removed invoices stays.
  expect(store.db.prepare('SELECT patient_id FROM patient_earlier_results_fetched').pluck().all()).toEqual(['other']);
});

test('when a visit is removed, the older result from the server no longer counts as the previous one', () => {
  const older = { code: 'GLU', value: '90', releasedAt: '2025-03-01T09:00:00.000Z' };
  saveEarlierResults(store.db, 'patient', [
    { ...older, testId: 'SUGAR' },
    { ...older, testId: 'other' },
  ]);
  closedInvoice();
  const previous = () =>
    ['sugar', 'other'].map(testId => store.tx.lab.previousResult('patient', testId, 'GLU', NOW.toISOString()));
  // For `sugar` the stored visit is newer than the server's result and wins. For `other` there is
  // no visit, so the server's value is used.
  expect(previous()).toMatchObject([{ placedAt: OLD }, { value: '90' }]);
  removed();
  // Falling back to the server's older value for `sugar` would be wrong, since the removed visit
  // was more recent. Null says that the previous result isn't known here.
  expect(previous()).toMatchObject([null, { value: '90' }]);
});

test('when a revised visit is removed, the value that the server had sent before doesn’t count as the previous one', () => {
  closedInvoice();
  // This is the same visit as the server knew it before the revision, with the value 90 and the
  // same `placedAt`.
  saveEarlierResults(store.db, 'patient', [{ testId: 'SUGAR', code: 'GLU', value: '90', placedAt: OLD, releasedAt: OLD }]);
  // One minute later puts the revision after the release but keeps it old enough to be removed
  // with the invoice.
  const revisedAt = new Date(Date.parse(OLD) + 60_000).toISOString();
  store.tx.lab.addRecord(record('revised', 'i1-order-test', revise('i1-released', '95'), revisedAt));
  store.tx.lab.addPatientInvoiceHandover(handover('again', 'i1', ['i1-order-test'], { occurredAt: revisedAt }));
  const previous = () => store.tx.lab.previousResult('patient', 'sugar', 'GLU', NOW.toISOString());
  expect(previous()?.value).toBe('95');
  expect(removed().patientInvoices).toBe(1);
  expect(previous()).toBeNull();
});

test('a longer keep period doesn’t make days complete again whose work was removed', () => {
  closedInvoice();
  removed();
  const before = store.finance.removedBefore();
  const settings = { offlineDays: 7, lockMinutes: 5, keepMonths: 12 };
  saveDirectory(store.db, { version: '2', staff: [], settings });
  // This invoice is older than twelve months, so a second removal really takes place, with an
  // earlier cutoff than the first. The stored limit must not move back to it, because the days in
  // between have already lost work.
  closedInvoice('i2', '2025-04-08T09:00:00.000Z');
  expect(removed().patientInvoices).toBe(1);
  expect(store.finance.removedBefore()).toBe(before);
});

test('a clock that is set ahead doesn’t remove recent work', async () => {
  const ahead = new Date('2036-11-08T09:00:00.000Z');
  // Without any online login there is nothing to compare with, so the clock's time is used as it
  // is.
  expect(store.holding.surelyNow(ahead)).toEqual(ahead);
  // The older login is saved last, so the result shows that the latest time is taken and not the
  // latest row.
  for (const lastOnlineLoginAt of [RECENT, OLD]) {
    await store.logins.saveOnlineLogin({
      staffId: lastOnlineLoginAt,
      username: lastOnlineLoginAt.toLowerCase(),
      passwordHash: '',
      lastOnlineLoginAt,
    });
  }
  expect(store.holding.surelyNow(ahead)).toEqual(new Date(RECENT));
  // A clock behind the last login is left alone, since an earlier time can only remove less.
  expect(store.holding.surelyNow(new Date(OLD))).toEqual(new Date(OLD));
});

test('a day book entry is removed with its voids, unless one of them is recent', () => {
  const made = { labId: 'lab', labComputerId: 'counter-1', staffId: 'asha', labBusinessDay: '2026-04-08' };
  for (const id of ['both old', 'void recent']) {
    const entry = {
      kind: 'expense' as const,
      categoryId: 'rent',
      payee: 'Owner',
      modeCode: 'cash',
      drawer: true,
      vendorId: null,
    };
    store.finance.addEntry({ ...made, ...entry, id, at: OLD, amountPaise: 5, note: null });
    // Both entries are old, and only the void differs. A recent void keeps its entry as well, so
    // the two stay together.
    const at = id === 'both old' ? OLD : RECENT;
    store.finance.addVoid({ ...made, id: `${id}-void`, at, target: 'voucher-entry', targetId: id, reason: 'Twice' });
  }
  expect(removed().financeRecords).toBe(1);
  expect(store.db.prepare('SELECT id FROM voucher_entry UNION SELECT id FROM voucher_entry_void').all()).toEqual([
    { id: 'void recent' },
    { id: 'void recent-void' },
  ]);
});

// An id matches in upper case, but only in the table of its own kind: `i1-paid` is a payment and
// not an invoice. Kinds without a table, such as `vendor-entry`, count as stored so that they
// aren't fetched.
test.each([
  ['patient-payment', 'I1-PAID', true],
  ['patient-invoice', 'i1-paid', false],
  ['constructor', 'i1', true],
  ['vendor-entry', 'i1', true],
])('a %s with the id %s counts as stored here: %s', (kind, id, held) => {
  closedInvoice();
  expect(holdsRecord(store.db, kind, id)).toBe(held);
});
