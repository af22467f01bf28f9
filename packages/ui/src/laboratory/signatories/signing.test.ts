import type { Department } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { departmentsInUse, moved, type SignersChange, withLast, without } from './signing.ts';

test('departments in use are listed in the catalog’s order, and codes without a department come last', () => {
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
  ['moving one up', moved('b', -1), 'b a c'],
  ['moving the first one up', moved('a', -1), 'a b c'],
  ['moving one down', moved('b', 1), 'a c b'],
  ['moving someone who has left the list', moved('x', 1), 'a b c'],
  ['removing one', without('a'), 'b c'],
  ['adding one', withLast('d'), 'a b c d'],
  ['adding one who is listed already', withLast('a'), 'b c a'],
])('%s results in the expected list of signatories', (_, change, signers) => {
  expect(change(['a', 'b', 'c']).join(' ')).toBe(signers);
});
