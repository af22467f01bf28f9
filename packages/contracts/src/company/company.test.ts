import { expect, test } from 'vitest';
import {
  type AppVersion,
  compareAppVersions,
  letterheadChangeRequestSchema,
  newLetterheadRequestSchema,
  parseAppVersion,
  readAppVersion,
} from './index.ts';

test('a version consists of three plain numbers and nothing else', () => {
  expect(readAppVersion('1.20.3')).toEqual([1, 20, 3]);
  expect(readAppVersion('0.0.0')).toEqual([0, 0, 0]);
  for (const text of ['', '1.2', '1.2.3.4', '01.2.3', 'v1.2.3', ' 1.2.3', '1.2.3\n']) expect(readAppVersion(text)).toBeNull();
});

test('an invalid version counts as the lowest', () => {
  expect(parseAppVersion('2.0.1')).toEqual([2, 0, 1]);
  for (const value of [null, undefined, 3, '1.2', ['1.2.3']]) expect(parseAppVersion(value)).toEqual([0, 0, 0]);
});

test.each<[AppVersion, AppVersion, number]>([
  [[1, 10, 0], [1, 9, 9], 1],
  [[2, 0, 0], [2, 0, 0], 0],
  [[0, 0, 0], [0, 0, 1], -1],
  [[1, 9, 9], [2, 0, 0], -1],
])('comparing version %j with %j returns %i', (a, b, order) => {
  expect(compareAppVersions(a, b)).toBe(order);
});

test('a new letterhead starts from a template or a design, not from both', () => {
  const letterheadId = '00000000-0000-0000-0000-000000000001';
  const reads = (from: object, name = 'Reports') => newLetterheadRequestSchema.safeParse({ name, from }).success;
  expect([reads({ template: 'band' }), reads({ letterheadId })]).toEqual([true, true]);
  expect([reads({ template: 'band', letterheadId }), reads({ template: 'wave' }), reads({})]).toEqual([false, false, false]);
  expect([
    reads({ letterheadId }, 'a'.repeat(60)),
    reads({ letterheadId }, 'a'.repeat(61)),
    reads({ letterheadId }, ' '),
  ]).toEqual([true, false, false]);
});

test('a request to change a letterhead must change something', () => {
  expect(letterheadChangeRequestSchema.safeParse({ hidden: false }).success).toBe(true);
  expect(letterheadChangeRequestSchema.safeParse({}).error?.issues[0]?.message).toBe('Change the name or hide it');
});
