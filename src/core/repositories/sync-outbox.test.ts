/*
 * Tests which changes the outbox offers for sending, and how each response from the server changes
 * what is offered next. The tests append units through `store.unitOfWork`, read them with
 * `sync.pendingUnits`, answer with `markSent`, `markRefused` or `recordConflict`, and then look at
 * the remaining rows. They share one store, which is emptied after each test. The last test plays
 * random units against random responses and checks every batch with `expectSound`.
 */
import type { ChangeEntry, ChangeUnit } from '@orvane/contracts';
import * as fc from 'fast-check';
import { afterAll, afterEach, beforeAll, describe, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { allRows, blocksDependentChanges, isPending } from './outbox-rows.ts';
import { AT, change, order, patient } from './records.fixture.ts';
import { SqliteSyncStore } from './sync-store.ts';

const VERSION = '1.0.0';
let store: TestStore;
let sync: SqliteSyncStore;

beforeAll(() => {
  store = openTestStore();
  sync = new SqliteSyncStore(store.db, store.unitOfWork, { now: () => new Date(AT) }, VERSION);
  // `recordsOf` finds the invoice of a lab result through the stored order. Without these orders,
  // a result wouldn't wait for a postponed payment of the same invoice. `empty` leaves them in
  // place, so they serve all tests.
  for (const n of [1, 2]) store.tx.lab.saveOrder(order(`order-${n}`, `invoice-${n}`));
});
const empty = () => {
  store.db.exec('DELETE FROM outbox; DELETE FROM outbox_unit; DELETE FROM sync_conflict; DELETE FROM patient');
};
afterEach(empty);
afterAll(() => store.close());

/** Appends each list of changes in one transaction, so that each becomes a unit. */
async function append(...units: ChangeEntry[][]): Promise<void> {
  for (const unit of units) {
    await store.unitOfWork.run(tx => {
      for (const entry of unit) tx.changes.append(entry);
    });
  }
}

const idsOf = (units: ChangeUnit[]) => units.map(unit => unit.entries.map(({ id }) => id));
/**
 * A reason hides the status. A change that is held back shows up as `HELD_BY_UNIT`, for example,
 * and not as `refused`.
 */
const states = () => Object.fromEntries(allRows(store.db).map(({ id, status, reason }) => [id, reason ?? status]));

const payment = (id: string, patientInvoiceId: string) => change(id, 'patient-payment', id, { patientInvoiceId });
/**
 * Each entry changes a record of its own, so no unit waits for another. The same arguments give
 * the same ids, so a second call can name the entries that were appended before.
 */
const filler = (from: number, count: number) =>
  Array.from({ length: count }, (_, n) => change(`${from + n}`, 'patient-payment', `${from + n}`));

describe('pending units', () => {
  test('are complete, in order, and contain about as many entries as requested', async () => {
    await append(filler(0, 250), filler(1000, 150), filler(2000, 100));
    // The first unit is chosen even though its 250 entries exceed the target of 200, because units
    // are never split and a large one would otherwise never be sent. The next unit would make 400,
    // so the choice ends there.
    expect((await sync.pendingUnits(200)).map(({ entries }) => entries.length)).toEqual([250]);
    for (const { id } of filler(0, 250)) await sync.markSent(id);
    expect((await sync.pendingUnits(200)).map(({ entries }) => entries.length)).toEqual([150]);
    // The target itself may be reached: 150 + 100 is exactly 250, so both units fit. With a target
    // of 200 above, only the first did.
    expect((await sync.pendingUnits(250)).map(({ entries }) => entries.length)).toEqual([150, 100]);
  });

  test('leave out a postponed unit, and later units that change the same records', async () => {
    await append([change('a', 'patient', 'p1'), change('b', 'patient', 'p2')], [change('c', 'patient', 'p2')]);
    await append([change('d', 'patient', 'p3')], [change('e', 'patient', 'p1')]);
    const [first] = await sync.pendingUnits(200);
    // Postponing the first unit makes both `p1` and `p2` wait. That holds back `c` and `e`, while
    // `d` changes `p3` and can go ahead of `c`.
    expect(idsOf(await sync.pendingUnits(200, new Set([first?.id ?? ''])))).toEqual([['d']]);
  });

  test.each([
    ['registration', ['invoice', 'payment', 'result', 'edit', 'refund', 'approval', 'count', 'void']],
    ['invoice', ['payment', 'result', 'refund', 'approval', 'count', 'void']],
    ['payment', ['result', 'refund', 'approval', 'count', 'void']],
    ['result', ['refund', 'approval', 'count', 'void']],
  ])('leave out a postponed %s and what depends on it, and nothing else', async (leftOut, waiting) => {
    // The order shares a unit with its invoice. Units are named by their first entry below, so the
    // order doesn't appear in the expected lists.
    const billed = (id: string, on: number) => [
      change(id, 'patient-invoice', `invoice-${on}`, { patientId: `p${on}` }),
      change(`${id}'s order`, 'patient-order', `order-${on}`, { patientInvoiceId: `invoice-${on}` }),
    ];
    const worked = (id: string, on: number) => change(id, 'lab-test-log', id, { labTestId: `order-${on}-test` });
    // The records numbered 2 belong to another patient and must be sent whichever unit is
    // postponed. The count and the void come last and wait in each case, because they follow all
    // earlier changes. The expense waits for nothing.
    const units = [
      [change('registration', 'patient', 'p1')],
      billed('invoice', 1),
      [payment('payment', 'invoice-1')],
      [worked('result', 1)],
      [change('another registration', 'patient', 'p2')],
      billed('another invoice', 2),
      [payment('another payment', 'invoice-2')],
      [worked('another result', 2)],
      [change('edit', 'patient', 'p1')],
      [payment('refund', 'invoice-1')],
      [worked('approval', 1)],
      [change('count', 'cash-drawer-count', 'count')],
      [change('expense', 'voucher-entry', 'expense')],
      [change('void', 'voucher-entry-void', 'void', { voucherEntryId: 'expense' })],
    ];
    await append(...units);
    const all = await sync.pendingUnits(200);
    const unit = all.find(({ entries }) => entries[0]?.id === leftOut);
    // The 14 units have 16 entries in total, far below the target of 200. So a unit that is absent
    // here was held back, and not cut off by the target.
    const sent = new Set((await sync.pendingUnits(200, new Set([unit?.id ?? '']))).map(({ id }) => id));
    expect(all.filter(({ id }) => !sent.has(id)).map(({ entries }) => entries[0]?.id)).toEqual([leftOut, ...waiting]);
  });
});

test('a refused invoice holds back its order, payments and tests, changes made together with them, and what depends on those', async () => {
  await append(
    [change('invoice', 'patient-invoice', 'invoice-1')],
    [change('order', 'patient-order', 'order-1', { patientInvoiceId: 'invoice-1' })],
    [payment('payment', 'invoice-1'), change('mate', 'patient', 'p1')],
    [change('edit', 'patient', 'p1')],
    [change('result', 'lab-test-log', 'result-1', { labTestId: 'order-1-test' })],
    [change('other', 'lab-test-log', 'result-2', { labTestId: 'order-2-test' })],
  );
  await sync.markRefused('invoice', 'INVALID_PAYLOAD');
  // `pendingUnits` runs `holdAll` before it chooses, so the states are read only after this call.
  expect(idsOf(await sync.pendingUnits(200))).toEqual([['other']]);
  expect(states()).toMatchObject({ mate: 'HELD_BY_UNIT', edit: 'HELD_BY_REFUSED', result: 'HELD_BY_REFUSED' });
  // The order, the payment, the edit and the result make up the 4. The groups are sorted by their
  // earliest change: the invoice, then the order, then `mate`.
  expect(await sync.turnedAway()).toEqual([
    { reason: 'INVALID_PAYLOAD', count: 1 },
    { reason: 'HELD_BY_REFUSED', count: 4 },
    { reason: 'HELD_BY_UNIT', count: 1 },
  ]);
  // The version that was refused doesn't send the changes again, but another version does.
  expect(sync.reopenTurnedAway(VERSION)).toBe(0);
  // Only `other` was pending before. Now all 7 changes are, which makes 6 more. With the same
  // version, the invoice stays refused, so the held changes are reopened and held again within one
  // transaction.
  expect(sync.reopenTurnedAway('1.0.1')).toBe(6);
});

test.each([
  ['of another lab', { labId: 'another lab' }],
  ['of a newer version of the application', { schemaVersion: 2 }],
])('a conflict with a patient %s leaves the patient here unchanged, and holds back later changes', async (_, sent) => {
  store.tx.patients.save(patient('p1', { name: 'Mine' }));
  const edit = change('edit', 'patient', 'p1');
  await append([edit], [change('later', 'patient', 'p1')]);
  await sync.recordConflict(edit, 4, { ...patient('p1', { version: 4 }), ...sent });
  // This change didn't exist when the conflict was recorded, so `recordConflict` couldn't mark it.
  // It must be held back all the same.
  await append([change('newest', 'patient', 'p1')]);
  expect(await sync.pendingUnits(200)).toEqual([]);
  expect(states()).toEqual({ edit: 'NOT_ADOPTED', later: 'NOT_ADOPTED', newest: 'NOT_ADOPTED' });
  expect(store.tx.patients.findById('p1')).toMatchObject({ name: 'Mine' });
});

/** A random change of a patient, or of an invoice and the work that depends on it. */
const anyChange = fc.record({
  kind: fc.constantFrom('patient', 'patient', 'invoice', 'order', 'payment', 'result'),
  on: fc.integer({ min: 1, max: 2 }),
});
/**
 * With at most 8 small units spread over two patients and two invoices, the changes often meet on
 * the same records.
 */
const anyUnits = fc.array(fc.array(anyChange, { minLength: 1, maxLength: 3 }), { minLength: 1, maxLength: 8 });
type AnyChange = typeof anyChange extends fc.Arbitrary<infer Change> ? Change : never;

/**
 * A payment or result uses the id of its change as its record id, so it is tied to other work only
 * through its invoice or order.
 */
function entryOf({ kind, on }: AnyChange, id: string): ChangeEntry {
  if (kind === 'patient') return change(id, 'patient', `p${on}`);
  if (kind === 'invoice') return change(id, 'patient-invoice', `invoice-${on}`);
  if (kind === 'order') return change(id, 'patient-order', `order-${on}`, { patientInvoiceId: `invoice-${on}` });
  if (kind === 'payment') return payment(id, `invoice-${on}`);
  return change(id, 'lab-test-log', id, { labTestId: `order-${on}-test` });
}

/** Checks that every unit is sent completely, and never before changes that it follows or depends on. */
function expectSound(units: ChangeUnit[]): void {
  const rows = allRows(store.db);
  const offered = new Set(units.flatMap(unit => unit.entries.map(({ id }) => id)));
  for (const row of rows.filter(({ id }) => offered.has(id))) {
    expect(isPending(row)).toBe(true);
    expect(rows.filter(mate => mate.unitId === row.unitId && !offered.has(mate.id))).toEqual([]);
    const ahead = rows.filter(({ seq }) => seq < row.seq);
    expect(ahead.filter(one => one.aggregateId === row.aggregateId && blocksDependentChanges(one))).toEqual([]);
    expect(ahead.filter(one => one.aggregateId === row.buildsOn && one.status === 'refused')).toEqual([]);
    const followed = ahead.filter(one => one.aggregateId === row.aggregateId || one.aggregateId === row.buildsOn);
    // An earlier change that is still pending may be followed only if it is offered in the same
    // batch. A `buildsOn` of null matches no record.
    expect(followed.filter(one => isPending(one) && !offered.has(one.id))).toEqual([]);
  }
}

/**
 * `unusable` is a conflict without readable patient data, and `later` leaves the unit pending, as
 * if no response had come.
 */
type Verdict = 'applied' | 'refused' | 'conflict' | 'unusable' | 'later';

/** Simulates the server's response to a unit. The verdict applies to its first patient change; the unit is then not accepted. */
async function answer({ entries }: ChangeUnit, verdict: Verdict): Promise<void> {
  const judged = entries.find(({ aggregateType }) => aggregateType === 'patient');
  // A unit without a patient change is accepted whatever the verdict is. After a refusal or
  // conflict, the other entries of the unit get no response of their own.
  if (!judged || verdict === 'applied') for (const { id } of entries) await sync.markSent(id);
  else if (verdict === 'refused') await sync.markRefused(judged.id, 'ACTOR_DEACTIVATED');
  else if (verdict !== 'later') await sync.recordConflict(judged, 2, verdict === 'conflict' ? patient(judged.aggregateId) : null);
}

async function push(verdictOf: () => Verdict): Promise<void> {
  // Units that weren't accepted are left out for the rest of this push. Otherwise, a unit answered
  // with `later` would be offered again and again, and the loop might not end.
  const later = new Set<string>();
  for (;;) {
    const units = await sync.pendingUnits(4, later);
    if (units.length === 0) return;
    expectSound(units);
    for (const unit of units) {
      const verdict = verdictOf();
      if (verdict !== 'applied') later.add(unit.id);
      await answer(unit, verdict);
    }
  }
}

/** Settles the first flagged change of a patient with the server's version, and optionally edits the patient again. */
async function settleFirst(again: ChangeEntry['id'] | null): Promise<void> {
  const first = (await sync.flagged()).find(({ entry }) => entry.aggregateType === 'patient');
  if (!first) return;
  const { id, entry, behindIds: expectedBehind } = first;
  const adopted = patient(entry.aggregateId, { version: 100 });
  await sync.settle({ id, adopted, expectedBehind, cursor: '0', audit: [] }, tx => {
    if (again) tx.changes.append(change(again, 'patient', entry.aggregateId));
  });
}

test('whatever the server responds, units are sent completely and in order, and nothing is left once every change is settled', async () => {
  const anyVerdicts = fc.array(fc.constantFrom<Verdict[]>('applied', 'refused', 'conflict', 'unusable', 'later'));
  const property = fc.asyncProperty(anyUnits, anyVerdicts, async (made, drawnVerdicts) => {
    // `afterEach` runs once for the whole test, but each generated case needs an empty outbox.
    empty();
    // `pop` changes the list, so it works on a copy. The drawn list stays intact for the report of
    // a failing case.
    const verdicts = [...drawnVerdicts];
    let drawn = 0;
    // The counter also numbers the edits made while settling, so no id occurs twice within a case.
    const next = () => `change-${++drawn}`;
    await append(...made.map(unit => unit.map(one => entryOf(one, next()))));
    for (let round = 0; round < 8; round++) {
      await push(() => verdicts.pop() ?? 'applied');
      // The same list decides whether the patient is edited again. Once it is used up, `pop`
      // returns undefined and no more edits are added, while pushes fall back to `applied`.
      await settleFirst(verdicts.pop() === 'applied' ? next() : null);
    }
    // From now on the server accepts everything, and each flagged change is settled.
    while ((await sync.flagged()).some(({ entry }) => entry.aggregateType === 'patient')) await settleFirst(null);
    // `answer` refuses only patient changes. Once these are settled, nothing should hold back the
    // remaining work, and this push must clear it.
    await push(() => 'applied');
    expect(allRows(store.db)).toEqual([]);
    // Sent or settled changes must leave no empty units and no stored server versions behind.
    expect(store.db.prepare('SELECT id FROM outbox_unit UNION ALL SELECT id FROM sync_conflict').all()).toEqual([]);
  });
  await fc.assert(property, { numRuns: 300 });
});
