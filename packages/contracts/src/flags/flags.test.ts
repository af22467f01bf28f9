import { expect, test } from 'vitest';
import { flagDetailSchema, flagRaisedSchema, flagSettledSchema } from './index.ts';

const id = '00000000-0000-0000-0000-000000000001';

test.each([
  ['a'.repeat(64), true],
  ['a'.repeat(65), false],
  [12, true],
  [1.5, false],
  [true, false],
  [null, false],
  [{}, false],
])('the detail of a flag may contain %j: %s', (value, reads) => {
  expect(flagDetailSchema.safeParse({ value }).success).toBe(reads);
});

test('the time of a flag must be in UTC', () => {
  const flag = { flagId: id, code: 'X', area: 'new', aggregateType: 'patient', aggregateId: id, unitId: null, detail: {} };
  expect(flagRaisedSchema.safeParse({ ...flag, raisedAt: '2026-11-08T09:30:00Z' }).success).toBe(true);
  expect(flagRaisedSchema.safeParse({ ...flag, raisedAt: '2026-11-08T15:00:00+05:30' }).success).toBe(false);
});

test('the note of a settlement is trimmed before its length is checked', () => {
  expect(flagSettledSchema.parse({ flagId: id, note: ` ${'a'.repeat(500)} ` }).note).toHaveLength(500);
  expect(flagSettledSchema.safeParse({ flagId: id, note: '   ' }).success).toBe(false);
});
