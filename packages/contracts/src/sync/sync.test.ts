import { describe, expect, test } from 'vitest';
import {
  type ChangeEntry,
  changeEntrySchema,
  changeUnitSchema,
  logPosition,
  MAX_UNIT_ENTRIES,
  pushRequestSchema,
  pushResponseSchema,
  resolveConflictRequestSchema,
  syncedEntrySchema,
} from './index.ts';

const id = '00000000-0000-0000-0000-000000000001';
const entry: ChangeEntry = {
  id,
  labId: id,
  labComputerId: id,
  actorId: id,
  aggregateType: 'patient',
  aggregateId: id,
  type: 'PatientRegistered',
  schemaVersion: 1,
  baseVersion: 0,
  payload: null,
  occurredAt: '2026-11-08T15:00:00+05:30',
};
const unit = (entries: number) => ({
  id,
  revisions: { catalog: null, invoicing: null, reportSetup: null, directory: null },
  entries: Array<ChangeEntry>(entries).fill(entry),
});

test.each([
  [0, false],
  [1, true],
  [MAX_UNIT_ENTRIES, true],
  [MAX_UNIT_ENTRIES + 1, false],
])('a unit of %i entries is accepted: %s', (entries, reads) => {
  expect(changeUnitSchema.safeParse(unit(entries)).success).toBe(reads);
});

test('the entries of all units count towards the limit of one request', () => {
  const push = (...units: unknown[]) => pushRequestSchema.safeParse({ protocolVersion: 3, units });
  expect(push(unit(500), unit(500)).success).toBe(true);
  expect(push(unit(600), unit(600)).error?.issues).toMatchObject([{ path: ['units'], message: 'Too many entries in one push' }]);
});

describe('entries', () => {
  const served = { ...entry, origin: 'server', skippable: true, serverSeq: '007', receivedAt: entry.occurredAt };

  test('a computer can send only known kinds of record, but the log may contain others', () => {
    expect(changeEntrySchema.safeParse({ ...entry, aggregateType: 'snapshot' }).success).toBe(false);
    const newer = { ...served, aggregateType: 'not-known-yet', labComputerId: null, actorId: null };
    expect(syncedEntrySchema.safeParse(newer).success).toBe(true);
  });

  test('a payload may be any JSON value but must not be missing', () => {
    const { payload, ...without } = entry;
    expect(changeEntrySchema.parse(entry).payload).toBe(payload);
    expect(changeEntrySchema.safeParse(without).success).toBe(false);
  });

  test.each(['', '-1', '+1', '1.0', '1e3', '12a', '12\n'])('%j is not a position in the log', text => {
    expect(logPosition.safeParse(text).success).toBe(false);
  });
});

test('a conflict without the current version makes the whole response invalid', () => {
  const conflict = { id, status: 'conflict', currentState: null };
  expect(pushResponseSchema.safeParse({ results: [{ ...conflict, currentVersion: 4 }] }).success).toBe(true);
  expect(pushResponseSchema.safeParse({ results: [{ id, status: 'applied' }, conflict] }).success).toBe(false);
});

test('the reason of a settlement is trimmed before its length is checked', () => {
  const request = { resolution: 'kept-current', reason: ` ${'a'.repeat(500)} ` };
  expect(resolveConflictRequestSchema.parse(request).reason).toHaveLength(500);
  expect(resolveConflictRequestSchema.safeParse({ ...request, note: '' }).success).toBe(false);
});
