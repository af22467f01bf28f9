import type { Department } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { departmentsInUse } from './signing.ts';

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
