/*
 * Runs refused and conflicting patient changes through a `SqliteSyncStore` on a test database and
 * checks what the user is shown and what a decision leaves behind. The tests append changes to the
 * outbox, mark some as refused or conflicting, and then check or settle a plan. A plan is accepted
 * only while the changes behind it, and either the cursor or the patient's version, are as the
 * plan expects. The results are read from the outbox rows and the stored patient, so the order in
 * which changes are appended matters.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { saveDirectory } from './directory.ts';
import { allRows } from './outbox-rows.ts';
import { AT, change, invoice, patient } from './records.fixture.ts';
import { UNKNOWN_AUTHOR } from './settlement.ts';
import { SqliteSyncStore } from './sync-store.ts';

let store: TestStore;
let sync: SqliteSyncStore;
// The clock stands still at `AT`, and nothing has been pulled yet, so the cursor '0' in `plan` is
// up to date until a test moves it.
beforeEach(() => {
  store = openTestStore();
  sync = new SqliteSyncStore(store.db, store.unitOfWork, { now: () => new Date(AT) }, '1.0.0');
});
afterEach(() => store.close());

const edit = (id: string, patientId = 'p1') => change(id, 'patient', patientId);
/**
 * Entries passed in one call are written in one unit of work and are sent together. Separate calls
 * make separate units, and the tests on held changes depend on this difference.
 */
const append = (...entries: ReturnType<typeof change>[]) =>
  store.unitOfWork.run(tx => {
    for (const entry of entries) tx.changes.append(entry);
  });
/**
 * The reason hides the status: a refused change shows up as its reason, and `pending` or
 * `conflicted` appears only if the row has no reason.
 */
const states = () => allRows(store.db).map(({ id, status, reason }) => [id, reason ?? status]);
const plan = (id: string, expectedBehind: string[], adopted = patient('p1', { version: 4 }), cursor = '0') => ({
  id,
  adopted,
  expectedBehind,
  cursor,
  audit: [],
});
const nothing = () => {};

test('a flagged change shows who made it, its invoice, and the changes before and after it', async () => {
  const settings = { offlineDays: 7, lockMinutes: 5 };
  saveDirectory(store.db, {
    version: '1',
    staff: [{ id: 'asha', name: 'Asha', deactivatedAt: null, permissions: [] }],
    settings,
  });
  store.tx.patientInvoices.savePatientInvoice(invoice('invoice-1', { patientId: 'p1' }));
  await append(edit('a'));
  await append(edit('b'));
  await append(change('payment', 'patient-payment', 'payment', { patientInvoiceId: 'invoice-1' }));
  // The author isn't in the saved staff list, so the name falls back to `UNKNOWN_AUTHOR`. This
  // change isn't marked by the test, but it is listed as well because it follows the conflicting
  // `b` of the same patient.
  await append({ ...edit('c'), actorId: 'gone' });
  await sync.recordConflict(edit('b'), 3, patient('p1', { version: 3 }));
  await sync.markRefused('payment', 'ACTOR_UNKNOWN');
  const b = {
    id: 'b',
    authorName: 'Asha',
    savedCurrent: { version: 3 },
    pendingAhead: true,
    behindIds: ['c'],
    hasInvoices: true,
  };
  // The invoice number is filled in only for changes of other things than patients. So `b` has
  // none although its patient has an invoice, while the payment finds its number through
  // `patientInvoiceId` in the payload.
  expect(await sync.flagged()).toMatchObject([
    { ...b, patientInvoiceNumber: null },
    {
      id: 'payment',
      reason: 'ACTOR_UNKNOWN',
      patientInvoiceNumber: invoice('invoice-1').number,
      savedCurrent: null,
      hasInvoices: false,
    },
    { id: 'c', authorName: UNKNOWN_AUTHOR, behindIds: [] },
  ]);
});

test('a decision is refused if the change, later changes, the log or the patient have changed since', async () => {
  await append(edit('a'));
  const check = (...args: Parameters<typeof plan>) => sync.check(plan(...args));
  await expect(check('a', [])).rejects.toMatchObject({ code: 'CONFLICT_NOT_FOUND' });
  await sync.markRefused('a', 'ACTOR_DEACTIVATED');
  await check('a', []);
  // A pull without entries still moves the cursor to '7'. The plan was made at '0', so it is
  // refused.
  await sync.applyPulled([], '7');
  await expect(check('a', [])).rejects.toMatchObject({ code: 'CURSOR_MOVED' });
  await append(edit('b'));
  await expect(check('a', [], patient('p1'), '7')).rejects.toMatchObject({ code: 'CONFLICT_CHANGED' });

  // This plan still has the cursor '0', but with no pending or refused change involved the
  // versions are compared instead. The stored patient is at version 5: adopting version 4 would go
  // back, adopting version 5 is accepted.
  await append(edit('other', 'p2'));
  await sync.recordConflict(edit('other', 'p2'), 5, patient('p2', { version: 5 }));
  await expect(check('other', [], patient('p2', { version: 4 }))).rejects.toMatchObject({ code: 'CONFLICT_CHANGED' });
  await check('other', [], patient('p2', { version: 5 }));
});

test('a conflict can be settled even if a later edit of the patient was refused', async () => {
  await append(edit('a'));
  await sync.recordConflict(edit('a'), 4, patient('p1', { version: 4 }));
  // The stored version 5 is above the adopted version 4, which alone would refuse the plan. The
  // refused change `b` behind it makes the check use the cursor instead, and that hasn't moved.
  await store.unitOfWork.run(tx => tx.patients.save(patient('p1', { version: 5, name: 'Typed since' })));
  await append(edit('b'));
  await sync.markRefused('b', 'ACTOR_DEACTIVATED');
  await sync.settle(plan('a', ['b']), nothing);
  expect(states()).toEqual([['b', 'ACTOR_DEACTIVATED']]);
  expect(store.tx.patients.findById('p1')).toMatchObject({ version: 4 });
});

test('settling a change puts later changes in conflict with the chosen version, and refused ones stay refused', async () => {
  await append(edit('a'), change('mate', 'patient', 'p9'));
  await append(edit('b'));
  await append(edit('c'));
  await sync.markRefused('b', 'ACTOR_DEACTIVATED');
  await sync.recordConflict(edit('a'), 4, null);
  await sync.pendingUnits(200);
  expect(states()).toEqual([
    ['a', 'NOT_ADOPTED'],
    ['mate', 'HELD_BY_UNIT'],
    ['b', 'ACTOR_DEACTIVATED'],
    ['c', 'HELD_BY_REFUSED'],
  ]);

  // `b` was refused for a reason of its own and keeps it. `c` was only held by a refused change,
  // so it loses that reason and becomes a conflict. `again` stays pending because the later
  // changes are collected before the follow-up writes it.
  await sync.settle(plan('a', ['b', 'c']), tx => tx.changes.append(edit('again')));
  expect(states()).toEqual([
    ['mate', 'pending'],
    ['b', 'ACTOR_DEACTIVATED'],
    ['c', 'conflicted'],
    ['again', 'pending'],
  ]);
  expect(store.tx.patients.findById('p1')).toMatchObject({ version: 4 });
  // The new edit is sent together with the remaining changes of the settled unit.
  expect((await sync.pendingUnits(200)).map(({ entries }) => entries.map(({ id }) => id))).toEqual([['mate', 'again']]);
});

test('giving up a registration that the server never saved removes its later changes too, unless the patient has invoices', async () => {
  const unsaved = (id: string, expectedBehind: string[]) => ({ id, adopted: null, expectedBehind, cursor: '0', audit: [] });
  for (const id of ['p1', 'p2']) {
    store.tx.patients.save(patient(id));
    await append(edit(`${id}-new`, id));
    await append(edit(`${id}-later`, id));
    await sync.markRefused(`${id}-new`, 'ACTOR_UNKNOWN');
  }
  // A change of another patient, which must survive both settlements.
  await append(edit('other', 'p3'));
  store.tx.patientInvoices.savePatientInvoice(invoice('invoice-2', { patientId: 'p2' }));

  await sync.settle(unsaved('p1-new', ['p1-later']), nothing);
  expect(store.tx.patients.findById('p1')).toBeNull();

  await expect(sync.check(unsaved('p2-new', ['p2-later']))).rejects.toMatchObject({ code: 'PATIENT_HAS_INVOICES' });
  const keepBehindOn = patient('p2');
  // The follow-up must write the new registration last, because only the newest row can be moved.
  // It is written sixth and takes the third place, that of `p2-new`, so it comes before
  // `p2-later`.
  await sync.settle({ ...unsaved('p2-new', ['p2-later']), keepBehindOn }, tx => tx.changes.append(edit('p2-again', 'p2')));
  expect(states()).toEqual([
    ['p2-again', 'pending'],
    ['p2-later', 'conflicted'],
    ['other', 'pending'],
  ]);
});

test('a settlement that fails halfway changes nothing', async () => {
  store.tx.patients.save(patient('p1', { name: 'Mine' }));
  await append(edit('a'));
  await sync.markRefused('a', 'ACTOR_UNKNOWN');
  const audit = [{ id: 'event', actorId: 'asha', action: 'conflict.discarded', occurredAt: AT }];
  // The follow-up runs after the audit event is added, the change is forgotten and the adopted
  // patient is saved. Its error must undo all three.
  const failing = sync.settle({ ...plan('a', []), audit }, () => {
    throw new Error('the edit no longer fits');
  });
  await expect(failing).rejects.toThrow('no longer fits');
  expect(states()).toEqual([['a', 'ACTOR_UNKNOWN']]);
  expect(store.tx.patients.findById('p1')).toMatchObject({ name: 'Mine' });
  expect(await store.auditOutbox.oldest(1)).toEqual([]);
});
