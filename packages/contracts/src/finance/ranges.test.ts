import { expect, it } from 'vitest';
import { dayRangeQuerySchema, instantRangeQuerySchema } from './ranges.ts';

const BACKWARDS = 'The range ends before it starts';
const TOO_LONG = 'A range is at most 366 days';

it.each([
  ['2024-01-01', '2024-01-01', []],
  ['2024-01-01', '2024-12-31', []],
  ['2024-01-01', '2025-01-01', [TOO_LONG]],
  ['2024-03-02', '2024-03-01', [BACKWARDS]],
  ['2025-03-02', '2024-03-01', [BACKWARDS]],
])('the dates %s to %s are checked', (from, to, messages) => {
  const issues = dayRangeQuerySchema.safeParse({ from, to }).error?.issues ?? [];
  expect(issues).toMatchObject(messages.map(message => ({ path: ['to'], message })));
  expect(issues).toHaveLength(messages.length);
});

it.each([
  ['2024-01-01T00:00:00.000Z', '2025-01-01T00:00:00.000Z', undefined],
  ['2024-01-01T00:00:00.000Z', '2025-01-01T00:00:00.001Z', TOO_LONG],
  ['2024-01-01T09:00:00Z', '2024-01-01T14:00:00+05:30', BACKWARDS],
  ['2024-01-01T14:30:00+05:30', '2024-01-01T09:00:00Z', undefined],
])('the times %s to %s are checked', (from, to, message) => {
  expect(instantRangeQuerySchema.safeParse({ from, to }).error?.issues[0]?.message).toBe(message);
});
