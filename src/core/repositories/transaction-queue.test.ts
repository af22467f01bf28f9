/*
 * Checks the queue that runs work on one database connection, each piece in its own transaction:
 * order, rollback, grouping of outbox changes, the callback after a commit, and breaks for other
 * work. Each test gets its own store, opened before it and closed after it. The tests pass work to
 * `run` and then compare the tables and the outbox with what the committed transactions should
 * have left. Some also write through `store.tx` or `store.outbox` directly, which bypasses the
 * queue.
 */
import type { UnitOfWorkTx } from '@orvane/application';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { change, patient } from './records.fixture.ts';
import { financeUnitOfWork } from './transaction-queue.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

const patients = () => store.tx.patients.list({ limit: 10 }).map(({ id }) => id);
const units = () => store.db.prepare('SELECT id, revisions FROM outbox_unit').all();
/**
 * A real timer keeps the transaction open across an await, so a queue that didn't wait would mix
 * up the steps.
 */
const waiting = () => new Promise(resolve => setTimeout(resolve, 5));

/** Registers a patient and appends the change to the outbox. */
const register = (id: string) => (tx: UnitOfWorkTx) => {
  tx.patients.save(patient(id));
  tx.changes.append(change(`${id}-change`, 'patient', id));
};

test('transactions run one at a time in the order requested, even if one has to wait', async () => {
  const steps: string[] = [];
  const runs = ['a', 'b', 'c'].map(name =>
    store.unitOfWork.run(async tx => {
      steps.push(`${name} begins`);
      await waiting();
      register(name)(tx);
      steps.push(`${name} ends`);
      // Thrown after the patient and the change were written, so the rollback has to remove both,
      // along with their unit.
      if (name === 'b') throw new Error('refused');
      return name;
    }),
  );
  // Attaches handlers before anything is awaited, so the rejection of "b" isn't reported as
  // unhandled.
  const outcomes = Promise.allSettled(runs);
  await store.unitOfWork.idle();
  expect(steps).toEqual(['a begins', 'a ends', 'b begins', 'b ends', 'c begins', 'c ends']);
  expect(await outcomes).toMatchObject([{ value: 'a' }, { reason: { message: 'refused' } }, { value: 'c' }]);
  expect(patients()).toEqual(['a', 'c']);
  expect(store.outbox.pending().map(entry => entry.id)).toEqual(['a-change', 'c-change']);
  expect(units()).toHaveLength(2);
});

test('changes appended in one transaction form one unit, and a transaction without changes creates none', async () => {
  await store.unitOfWork.run(tx => {
    register('a')(tx);
    register('b')(tx);
  });
  await store.unitOfWork.run(tx => tx.patients.save(patient('c')));
  // Appended outside `run`, so this entry belongs to no unit and its `unit_id` stays NULL.
  store.outbox.append(change('outside', 'patient', 'c'));
  expect(units()).toEqual([
    { id: expect.any(String), revisions: '{"catalog":null,"invoicing":null,"reportSetup":null,"directory":null}' },
  ]);
  const sizes = 'SELECT unit_id IS NULL AS alone, count(*) AS entries FROM outbox GROUP BY unit_id ORDER BY alone';
  expect(store.db.prepare(sizes).all()).toEqual([
    { alone: 0, entries: 2 },
    { alone: 1, entries: 1 },
  ]);
});

test('after a failed rollback, no transaction runs any more', async () => {
  const { db, unitOfWork } = store;
  register('a')(store.tx);
  // SQLite refuses to roll back while a query is being read.
  let query: IterableIterator<unknown> | undefined;
  const failed = unitOfWork.run(() => {
    query = db.prepare('SELECT id FROM patient').iterate();
    throw new Error('the work failed');
  });
  await expect(failed).rejects.toThrow('the work failed');
  // Ends the open query, so that the next run can fail only because of the remembered rollback
  // error.
  query?.return?.();

  let ran = false;
  const later = unitOfWork.run(() => {
    ran = true;
  });
  await expect(later).rejects.toMatchObject({
    message: 'The database is unusable after a failed rollback; restart the app',
    cause: { message: expect.stringContaining('busy') },
  });
  expect(ran).toBe(false);
  await unitOfWork.idle();
});

test('the office requests one sync, and only when its own change is committed', async () => {
  let asked = 0;
  const office = financeUnitOfWork(store.unitOfWork, store.finance, () => {
    // Fails if the callback runs before the commit.
    expect(store.db.inTransaction).toBe(false);
    asked++;
  });
  await office.run(({ finance }) => finance.lastCount('counter-1'));
  await expect(
    office.run(({ changes }) => {
      // The change is noted before the error, but a rejected run never gets as far as the
      // callback.
      changes.append(change('a', 'voucher-entry', 'e'));
      throw new Error('refused');
    }),
  ).rejects.toThrow('refused');
  expect(asked).toBe(0);
  await office.run(({ changes }) => {
    changes.append(change('a', 'voucher-entry', 'e'));
    changes.append(change('b', 'voucher-entry', 'f'));
  });
  expect(asked).toBe(1);
});

test('a long series of transactions lets other work run in between', async () => {
  let turns = 0;
  const counting = setInterval(() => turns++, 1);
  const busy = () => {
    for (const until = performance.now() + 2; performance.now() < until; );
  };
  // 60 runs of 2 ms keep the thread busy for about 120 ms. With only promise callbacks between
  // them, the timer couldn't fire before `clearInterval`, and `turns` would stay 0.
  await Promise.all(Array.from({ length: 60 }, () => store.unitOfWork.run(busy)));
  clearInterval(counting);
  expect(turns).toBeGreaterThan(3);
});
