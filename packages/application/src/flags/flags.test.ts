import { randomUUID } from 'node:crypto';
import { ListFlags, SettleFlag } from '@orvane/application';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, type TestStore } from '../../../../src/core/db/testing.ts';
import { SqliteFlags } from '../../../../src/core/repositories/flags.ts';
import { flagUnitOfWork } from '../../../../src/core/repositories/transaction-queue.ts';

let store: TestStore;
let flags: SqliteFlags;
let settle: SettleFlag;
let list: ListFlags;
const onChange = vi.fn();
let time: number;
beforeEach(() => {
  onChange.mockClear();
  time = Date.parse('2026-11-08T09:00:00.000Z');
  store = openTestStore();
  flags = new SqliteFlags(store.db);
  const uow = flagUnitOfWork(store.unitOfWork, flags, onChange);
  settle = new SettleFlag({ uow, clock: { now: () => new Date(time++) }, ids: { next: randomUUID } });
  list = new ListFlags({ uow });
});
afterEach(() => store.close());

const as = (...permissions: string[]) => ({ labId: 'lab', labComputerId: 'here', actorId: randomUUID(), permissions });
const APPROVER = as('lab-test-results.approve');

function raise(area: string, raisedAt = '2026-11-08T08:00:00.000Z', aggregateId = randomUUID()): string {
  const flagId = randomUUID();
  const on = { aggregateType: 'lab-test-log', aggregateId, unitId: null, detail: {} };
  flags.saveFlag({ flagId, code: 'OUT_OF_ORDER', area, raisedAt, ...on });
  return flagId;
}

test('a flag is settled at once and keeps its first settlement, and every settlement is sent to the server', async () => {
  const flagId = raise('lab');
  const first = await settle.execute(APPROVER, { flagId, note: '  Looked at it ' });
  expect(first.settled).toEqual({ by: APPROVER.actorId, at: '2026-11-08T09:00:00.000Z', note: 'Looked at it' });
  const again = await settle.execute(as('lab-test-results.approve'), { flagId, note: 'Me too' });
  expect(again).toEqual(first);
  const changes = store.outbox.pending();
  expect(changes.map(({ type, aggregateId, payload }) => [type, aggregateId, payload])).toEqual([
    ['FlagSettled', flagId, { flagId, note: 'Looked at it' }],
    ['FlagSettled', flagId, { flagId, note: 'Me too' }],
  ]);
  expect(onChange).toHaveBeenCalledTimes(2);
});

test('an invalid settlement is refused and writes nothing', async () => {
  const flagId = raise('lab');
  const refusals: [string, string, string, string[]][] = [
    ['NOTE_REQUIRED', 'no id', '   ', []],
    ['INVALID_INPUT', flagId, 'x'.repeat(501), ['lab-test-results.approve']],
    ['NOT_FOUND', randomUUID(), 'Done', ['lab-test-results.approve']],
    ['NOT_FOUND', flagId, 'Done', ['cash-drawers.count']],
    ['NOT_PERMITTED', flagId, 'Done', ['work-invoice-list.view']],
  ];
  for (const [code, id, note, permissions] of refusals) {
    await expect(settle.execute(as(...permissions), { flagId: id, note })).rejects.toMatchObject({ code });
  }
  expect(store.outbox.pending()).toEqual([]);
  expect(onChange).not.toHaveBeenCalled();
});

test('users see the flags of their areas: open ones first, each group newest first', async () => {
  const [old, settled, newest] = [raise('lab'), raise('lab'), raise('lab', '2026-11-08T08:30:00.000Z')];
  const unknown = raise('weather');
  await settle.execute(APPROVER, { flagId: settled, note: 'Done' });
  expect((await list.execute(APPROVER)).map(({ id }) => id)).toEqual([newest, old, settled]);
  expect((await list.execute(as('sync-conflicts.resolve'))).map(({ id }) => id)).toEqual([unknown]);
});

test('on a record, users see only the flags of their areas', async () => {
  const record = randomUUID();
  const [ofLab, ofMoney] = [raise('lab', undefined, record), raise('money', undefined, record)];
  const onRecord = async (permission: string) =>
    (await list.forRecord(as(permission), 'lab-test-log', record)).map(({ id }) => id);
  expect(await onRecord('lab-test-results.enter')).toEqual([ofLab]);
  expect(await onRecord('patient-invoices.track')).toEqual([ofMoney]);
});
