import { expect, test } from 'vitest';
import { holds, PERMISSION_SETS, type PermissionNeed } from './permission-sets.ts';
import { ALL_PERMISSIONS } from './permissions.ts';

const { dayBookReaders, equipmentReaders, vendorReaders } = PERMISSION_SETS;

test.each<[string[], PermissionNeed, boolean]>([
  [['lab-test-sources.change'], equipmentReaders, true],
  [['lab-test-sources'], equipmentReaders, false],
  [['finance-reports.view'], dayBookReaders, false],
  [['lab-settings.manage'], dayBookReaders, false],
  [['finance-reports.view', 'lab-settings.manage'], dayBookReaders, true],
  [['voucher-entries.manage'], vendorReaders, true],
  [['lab-settings.manage'], vendorReaders, false],
  [[], [], false],
  [[], { all: [] }, true],
])('%j for %j', (permissions, need, met) => {
  expect(holds(permissions, need)).toBe(met);
});

test('no set asks for a permission that nobody can be given', () => {
  const asked = Object.values<PermissionNeed>(PERMISSION_SETS).flatMap(need =>
    'all' in need ? [...need.all, ...(need.any ?? []).flat()] : need,
  );
  const known: readonly string[] = ALL_PERMISSIONS;
  expect(asked.filter(permission => !known.includes(permission))).toEqual([]);
});
