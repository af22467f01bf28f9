import type { Department } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { departmentsInUse, moved, type SignersChange, withLast, without } from './signing.ts';

test('departments in use come in the catalog’s order, and codes without a department last', () => {
  const department = (code: string, sortOrder: number): Department => ({
    code,
    name: `${code} name`,
    sortOrder,
    retiredAt: null,
  });
  const of = (departmentCode: string, active = true) => ({ active, content: { departmentCode } });
  const tests = [of('SEND'), of('HAEM'), of('BIO'), of('HAEM'), of('OUT'), of('CLIN', false), of('MICRO')];
  const departments = [department('MICRO', 2), department('HAEM', 1), department('BIO', 2), department('CLIN', 0)];
  expect(departmentsInUse(tests, departments).map(({ name }) => name)).toEqual([
    'HAEM name',
    'BIO name',
    'MICRO name',
    'OUT',
    'SEND',
  ]);
});

test.each<[string, SignersChange, string]>([
  ['up', moved('b', -1), 'b a c'],
  ['up from the top', moved('a', -1), 'a b c'],
  ['down', moved('b', 1), 'a c b'],
  ['someone who is gone', moved('x', 1), 'a b c'],
  ['out', without('a'), 'b c'],
  ['in', withLast('d'), 'a b c d'],
  ['in again', withLast('a'), 'b c a'],
])('%s', (_, change, signers) => {
  expect(change(['a', 'b', 'c']).join(' ')).toBe(signers);
});
