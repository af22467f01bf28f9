/*
 * Checks the laboratory's lists, the invoice search, patient histories and a person's own daily
 * figures against a new store for each test. The tests write invoices, orders and lab records
 * through `store.tx`, then read them back through `store.labLists` or `store.myDay`. Reading the
 * open invoices also writes closed marks, so the order of calls matters wherever both are checked.
 * Many expected values rest on fixture defaults, such as an invoice of `DAY` with 50,000 paise
 * due.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { uuidV7 } from '../uuid-v7.ts';
import { saveDirectory } from './directory.ts';
import { saveEarlierResults } from './earlier-results.ts';
import { KNOWN_SINCE_KEY, setLocalState } from './local-state.ts';
import { markClosedInvoices } from './open-band.ts';
import {
  AT,
  cancellation,
  collect,
  DAY,
  handover,
  invoice,
  order,
  patient,
  payment,
  record,
  release,
  submit,
} from './records.fixture.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

const NEXT_DAY = '2026-11-09';
const now = new Date('2026-11-09T09:00:00.000Z');
const at = { now, sloAtRiskPercent: 80 };

/**
 * The lab's lists need the order as well as the invoice. The order `i1-order` brings the test
 * `i1-order-test`, which is the id that the records below refer to.
 */
function place(id: string, details = {}) {
  store.tx.patientInvoices.savePatientInvoice(invoice(id, details));
  store.tx.lab.saveOrder(order(`${id}-order`, id));
}
/**
 * Takes the test through collection, release and handover, after which the invoice counts as
 * finished. The release names the collection record, so the two form one chain. This works only
 * for invoices made by `place`, because the ids are built from the invoice id.
 */
function finish(id: string) {
  const { lab } = store.tx;
  lab.addRecord(record(`${id}-c`, `${id}-order-test`, collect));
  lab.addRecord(record(`${id}-r`, `${id}-order-test`, release(`${id}-c`, '90')));
  lab.addPatientInvoiceHandover(handover(`${id}-h`, id, [`${id}-order-test`]));
}
const lines = (rows: { patientInvoiceId: string }[]) => rows.map(row => row.patientInvoiceId);
/**
 * This read also writes: it marks finished invoices as closed. In `[open(), marks()]` it runs
 * first, so `marks` already sees the new marks.
 */
const open = () => lines(store.labLists.openWorkInvoices({ beforeDay: NEXT_DAY, ...at }));
const marks = () => store.db.prepare<[], string>('SELECT patient_invoice_id FROM lab_patient_invoice_closed').pluck().all();

test('the list of a day shows invoices in the order they were billed, including cancelled ones', () => {
  store.tx.patients.save(patient('meera', { name: 'Meera', address: 'Hidden' }));
  place('i3', { placedAt: '2026-11-08T14:29:00+05:30' }); // 08:59 in UTC
  place('i1', { patientId: 'meera' });
  place('i2');
  place('other day', { labBusinessDay: NEXT_DAY, number: 'R1-091126-0900-001' });
  store.tx.patientInvoices.addPatientInvoiceEvent(cancellation('c', 'i2'));
  const page = store.labLists.page({ labBusinessDay: DAY, ...at });
  expect(lines(page)).toEqual(['i3', 'i1', 'i2']);
  expect(page).toMatchObject([
    { patient: { name: 'Patient not on this computer', held: false } },
    {
      patient: { name: 'Meera', age: { value: 46, unit: 'years' } },
      balanceDuePaise: 50_000,
      tests: [{ labTestId: 'i1-order-test' }],
    },
    { cancelled: true },
  ]);
  expect(page[1]?.patient).not.toHaveProperty('address');
  // The ids only narrow the list of the day. `other day` is stored but belongs to the next day, so
  // only `i2` is left.
  const some = store.labLists.page({ labBusinessDay: DAY, patientInvoiceIds: ['i2', 'other day'], ...at });
  expect(some).toEqual([page[2]]);
});

describe('the list of open invoices', () => {
  test('leaves out finished invoices until a new record arrives for them', async () => {
    for (const id of ['i1', 'i2', 'i3']) place(id);
    finish('i1');
    store.tx.patientInvoices.addPatientInvoiceEvent(cancellation('c', 'i3'));
    // Without an order there is nothing for the lab to do, so this invoice must be neither listed
    // as open nor marked as closed. The same holds for the cancelled `i3`.
    store.tx.patientInvoices.savePatientInvoice(invoice('without order'));
    expect([open(), marks()]).toEqual([['i2'], ['i1']]);

    // A closed mark must not hide later work. The second order gives `i1` an unfinished test, so
    // its mark goes and it is listed again.
    store.tx.lab.saveOrder(order('second', 'i1'));
    expect([open(), marks()]).toEqual([['i2', 'i1'], []]);
    finish('i2');
    place('i4', { placedAt: '2026-11-08T10:00:00.000Z' });
    expect([open(), marks()]).toEqual([['i4', 'i1'], ['i2']]);
  });

  test('shows a finished test again after another computer’s work on it was chosen instead', () => {
    place('i1');
    finish('i1');
    // This collection doesn't follow `i1-r`, so the test now has two chains, with the heads `i1-r`
    // and `elsewhere`. A choice decides which one counts.
    store.tx.lab.addRecord(record('elsewhere', 'i1-order-test', collect));
    const choose = (id: string, chosenHeadId: string, other: string) =>
      store.tx.lab.addChainChoice({
        id,
        labTestId: 'i1-order-test',
        chosenHeadId,
        supersededHeadIds: [other],
        staffId: null,
        chosenAt: `2026-11-08T0${id}:00:00.000Z`,
      });
    choose('1', 'i1-r', 'elsewhere');
    expect(open()).toEqual([]);
    // The second choice is dated 02:00, after the first at 01:00, and reverses it. The chosen
    // chain has only a collection, so the test is unfinished again although a result was released
    // and handed over.
    choose('2', 'elsewhere', 'i1-r');
    expect(open()).toEqual(['i1']);
  });

  test('is prepared after the lab’s records were copied, before anybody opens it', async () => {
    for (let n = 0; n < 201; n++) place(`i${n}`);
    for (const id of ['i0', 'i200']) finish(id);
    await markClosedInvoices(store.db, store.queued);
    // This must come before `open()`, which would write the marks itself. With 2 of the 201
    // invoices marked, 199 stay open.
    expect(marks()).toEqual(['i0', 'i200']);
    expect(open()).toHaveLength(199);
  });

  test('is read completely again after a failed read', async () => {
    place('i1');
    // The read is complete when the error is thrown. The next read must not rely on anything noted
    // during the failed call, so it has to return `i1` as well as the new `i2`.
    const failed = store.queued(() => {
      open();
      throw new Error('disk full');
    });
    await expect(failed).rejects.toThrow('disk full');
    place('i2');
    expect(open()).toEqual(['i2', 'i1']);
  });
});

test('the worklist has the day’s collected tests and older open ones, each with the person who claimed it', () => {
  const staff = [{ id: 'binu', name: 'Binu', deactivatedAt: null, permissions: [] }];
  saveDirectory(store.db, { version: '1', staff, settings: { offlineDays: 7, lockMinutes: 5 } });
  place('i1');
  place('i2', { labBusinessDay: NEXT_DAY, placedAt: '2026-11-09T03:30:00.000Z' });
  // Nothing is collected for `i3`, so the worklist leaves it out, while the run below shows it as
  // waiting.
  place('i3', { labBusinessDay: NEXT_DAY });
  for (const id of ['i1', 'i2']) store.tx.lab.addRecord(record(`${id}-c`, `${id}-order-test`, collect));
  store.tx.lab.addRecord(record('claim', 'i1-order-test', { type: 'LabTestClaimed' }));
  const filter = { departmentCode: null, stage: null, lateOnly: false };
  expect(store.labLists.worklist({ labBusinessDay: NEXT_DAY, ...at, ...filter })).toMatchObject([
    { patientInvoiceId: 'i1', claimedBy: { name: 'Binu' } },
    { patientInvoiceId: 'i2', claimedBy: null },
  ]);
  const run = store.labLists.run({ testId: 'sugar', labBusinessDay: NEXT_DAY });
  // Older invoices show their day, because invoices of two days may have the same day number.
  expect(run.map(({ patientInvoiceId, stage, day }) => [patientInvoiceId, stage, day])).toEqual([
    ['i3', 'waiting', undefined],
    ['i1', 'collected', '2026-11-08'],
    ['i2', 'collected', undefined],
  ]);
});

test('invoices are found by number, day number, digits and name in any case, newest first', () => {
  store.tx.patients.save(patient('elodie', { name: 'Élodie Rao', phone: '+91 98470-12345' }));
  store.tx.patients.save(patient('asha', { name: 'Asha', phone: '98470 54321' }));
  place('i1', { patientId: 'elodie' });
  place('i2', { patientId: 'asha', number: 'R2-081126-1430-001', placedAt: '2026-11-08T10:00:00.000Z' });
  place('i3', { patientId: 'elodie', placedAt: '2026-11-08T11:00:00.000Z', number: 'R1-081126-1630-003' });
  const found = (query: string, limit = 20) => lines(store.labLists.findPatientInvoices({ query, limit }));
  // `1` finds numbers that end in 1, so `i3` with its ending 003 is left out. Phone digits match
  // across spaces and hyphens, and with `+91` typed but not stored. A typed `%` must not act as a
  // wildcard that finds everything.
  const answers: Record<string, string[]> = {
    'r2-081126-1430-001': ['i2'],
    'R1-1': ['i1'],
    '1': ['i2', 'i1'],
    '9847012': ['i3', 'i1'],
    '+91 98470 12345': ['i3', 'i1'],
    '+91 98470 54321': ['i2'],
    élodie: ['i3', 'i1'],
    'ÉLODIE RAO': ['i3', 'i1'],
    'Ms Élodie': ['i3', 'i1'],
    patient: [],
    '%': [],
    ' ': [],
  };
  for (const [query, ids] of Object.entries(answers)) expect(found(query), query).toEqual(ids);
  expect(found('rao', 1)).toEqual(['i3']);
});

test('a search with too many matches keeps the newest invoices and those of patients whose whole name was typed', () => {
  const names = ['Mary', 'Mary', 'Mary', 'Mary Paul', 'Mary Thomas'];
  for (const [n, name] of names.entries()) {
    store.tx.patients.save(patient(`p${n}`, { name }));
    place(`i${n}`, { patientId: `p${n}`, placedAt: `2026-11-08T0${n}:00:00.000Z` });
  }
  const find = (query: string, limit: number) => store.labLists.findPatientInvoices({ query, limit });
  // The limit of 2 is reached with `i4` and `i3`. Because `mary` is the whole name of three
  // patients, their newest invoices are added, again up to 2: `i2` and `i1`. `i0` is still left
  // out, so the last line has `hasMore`.
  expect(lines(find('mary', 2))).toEqual(['i4', 'i3', 'i2', 'i1']);
  // The last invoice tells whether others were left out.
  const leavesOut = (query: string, limit: number) => find(query, limit).map(({ hasMore = false }) => hasMore);
  expect(leavesOut('mary', 2)).toEqual([false, false, false, true]);
  // With a limit of 3, the added invoices are `i2`, `i1` and `i0`, so all five are returned and
  // nothing is left out.
  expect(leavesOut('mary', 3)).toEqual([false, false, false, false, false]);
  expect(leavesOut('mary', 5)).toEqual([false, false, false, false, false]);
  // `mar` is nobody's whole name, so nothing is added and the limit of 4 holds.
  expect(leavesOut('mar', 4)).toEqual([false, false, false, true]);
});

test('a patient’s history can be read from an invoice or from the patient, even if the patient isn’t stored here', () => {
  store.tx.patients.save(patient('meera'));
  place('i1', { patientId: 'meera' });
  place('i2', { patientId: 'meera', placedAt: '2026-11-08T10:00:00.000Z' });
  place('i3', { patientId: 'not held' });
  saveEarlierResults(store.db, 'meera', [{ testId: 'sugar', code: 'GLU', value: '90', releasedAt: '2020-01-01T00:00:00.000Z' }]);
  const page = { ...at, today: NEXT_DAY, limit: 10, offset: 0 };
  const { labLists } = store;
  const fromInvoice = labLists.patientHistory({ ...page, patientInvoiceId: 'i2' });
  // Both visits are counted, but `total` is 1 because the invoice from which the history was
  // opened isn't listed.
  expect(fromInvoice).toMatchObject({ patient: { id: 'meera', visits: 2 }, total: 1, olderOnServer: true });
  expect(lines(labLists.patientRecord({ ...page, patientId: 'meera' })?.earlier ?? [])).toEqual(['i2', 'i1']);
  expect(labLists.patientRecord({ ...page, patientId: 'not held' })).toMatchObject({ patient: null, total: 1 });
  // Null means that neither the patient nor an invoice is stored. One of them is enough for an
  // answer, as `not held` shows.
  expect([
    labLists.patientRecord({ ...page, patientId: 'nobody' }),
    labLists.patientHistory({ ...page, patientInvoiceId: 'x' }),
  ]).toEqual([null, null]);
});

test('a patient registered before this computer had its records may have older visits', () => {
  vi.useFakeTimers({ now: Date.parse('2026-05-08T09:00:00Z') });
  // A version 7 UUID contains the time of its creation, here 09:00 from the fake clock. That is
  // one hour after the time set under `KNOWN_SINCE_KEY`. The id `long known` contains no such
  // time.
  const registeredLater = uuidV7();
  vi.useRealTimers();
  setLocalState(store.db, KNOWN_SINCE_KEY, '2026-05-08T08:00:00.000Z');
  const ids = ['long known', registeredLater];
  for (const id of ids) store.tx.patients.save(patient(id));
  const mayHaveNewerVisits = () => store.tx.patients.list({ limit: 2 }).map(listed => listed.mayHaveNewerVisits);
  expect(mayHaveNewerVisits()).toEqual([true, false]);
  for (const [n, patientId] of ids.entries()) place(`i${n}`, { patientId });
  expect(mayHaveNewerVisits()).toEqual([false, false]);
  const page = { ...at, today: NEXT_DAY, limit: 10, offset: 0 };
  // Null means unknown and false means no: older visits of the first patient can't be ruled out,
  // so the day of the first visit stays open too.
  expect(ids.map(patientId => store.labLists.patientRecord({ ...page, patientId }))).toMatchObject([
    { patient: { firstVisitDay: null, visits: 1 }, olderOnServer: null },
    { patient: { firstVisitDay: DAY, visits: 1 }, olderOnServer: false },
  ]);
});

describe('a person’s own figures for today', () => {
  const own = { staffId: 'asha', labBusinessDay: DAY };

  test('counts the invoices they made, what is owed on them and the money they took', () => {
    const { patientInvoices } = store.tx;
    for (const id of ['i1', 'i2', 'i3']) place(id);
    place('hers', { staffId: 'binu' });
    place('client pays', { clientPays: true });
    patientInvoices.addPatientInvoiceEvent(payment('p1', 'i1', { amountPaise: 20_000, modeCode: 'upi' }));
    patientInvoices.addPatientInvoiceEvent(payment('p2', 'hers', { amountPaise: 100 }));
    patientInvoices.addPatientInvoiceEvent(payment('p3', 'not held', { amountPaise: 7 }));
    patientInvoices.addPatientInvoiceEvent({
      ...payment('p4', 'i2'),
      type: 'PatientRefundGiven',
      reason: 'Twice',
      modeCode: 'card',
    });
    patientInvoices.addPatientInvoiceEvent(cancellation('c', 'i3'));
    // The cancelled `i3` still counts as made, but nothing is owed on it. The patient owes 30,000
    // on `i1` after the payment and 50,000 on `i2`, and nothing on the invoice that the client
    // pays.
    expect(store.myDay.patientInvoicesPlaced(own)).toEqual({ count: 4, owedPaise: 80_000, owedPatientInvoices: 2 });
    // Money counts for the person who took it, so the 100 paise on Binu's invoice are included.
    // The refund is negative, and the 7 paise for an invoice that isn't stored are left out.
    expect(store.myDay.moneyTaken(own)).toEqual([
      { modeCode: 'card', paise: -50_000 },
      { modeCode: 'cash', paise: 100 },
      { modeCode: 'upi', paise: 20_000 },
    ]);
  });

  test('counts tests that they submitted or released directly, but not tests that others approved', () => {
    place('i1');
    const { lab } = store.tx;
    const test = 'i1-order-test';
    lab.addRecord(record('early', test, submit('c'), '2026-11-08T08:59:59.999Z'));
    lab.addRecord(record('s', test, submit('c')));
    lab.addRecord(record('auto', test, release('c', '90', 'auto'), '2026-11-08T10:00:00.000Z'));
    lab.addRecord(record('approved', test, release('s', '90', 'approved')));
    lab.addRecord(record('unknown', 'not held', submit('c')));
    // `since` is inclusive: the record at `AT` counts, and the one a millisecond earlier doesn't.
    expect(store.myDay.submissionsSince({ staffId: 'binu', since: AT })).toEqual([
      { labTestId: test, occurredAt: AT },
      { labTestId: test, occurredAt: '2026-11-08T10:00:00.000Z' },
    ]);

    lab.addPatientInvoiceHandover(handover('h1', 'i1', [test]));
    lab.addPatientInvoiceHandover(handover('h2', 'i1', [], { document: 'patient-invoice' }));
    lab.addPatientInvoiceHandover(handover('h3', 'not held', [test]));
    // `h2` hands over only the invoice document and no test, and the invoice of `h3` isn't stored,
    // so `h1` alone counts.
    expect(store.myDay.patientInvoiceHandoversSince({ staffId: 'asha', since: AT })).toEqual([
      { patientInvoiceId: 'i1', occurredAt: AT },
    ]);
  });
});
