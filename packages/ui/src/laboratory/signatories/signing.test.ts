/*
 * Checks the department list and the functions that change a list of signatories as plain data,
 * without drawing a screen. Each change is applied to the same starting list, so the rows of the
 * second test don't depend on each other.
 */
import type { Department } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { addSignerLast, departmentsInUse, moveSigner, removeSigner, type SignersChange } from './signing.ts';

test('departments in use are listed in the catalog’s order, and codes without a department come last', () => {
  const department = (code: string, sortOrder: number): Department => ({
    code,
    name: `${code} name`,
    sortOrder,
    retiredAt: null,
  });
  const of = (departmentCode: string, active = true) => ({ active, content: { departmentCode } });
  const tests = [of('SEND'), of('HAEM'), of('BIO'), of('HAEM'), of('OUT'), of('CLIN', false), of('MICRO')];
  // BIO and MICRO share the sort order 2, so their codes decide and BIO comes first. CLIN would
  // lead with 0, but its only test is inactive. HAEM has two tests and is still listed once.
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
  ['moving one up', moveSigner('b', -1), 'b a c'],
  ['moving the first one up', moveSigner('a', -1), 'a b c'],
  ['moving one down', moveSigner('b', 1), 'a c b'],
  ['moving someone who has left the list', moveSigner('x', 1), 'a b c'],
  ['removing one', removeSigner('a'), 'b c'],
  ['adding one', addSignerLast('d'), 'a b c d'],
  ['adding one who is listed already', addSignerLast('a'), 'b c a'],
])('%s results in the expected list of signatories', (_, change, signers) => {
  expect(change(['a', 'b', 'c']).join(' ')).toBe(signers);
});
