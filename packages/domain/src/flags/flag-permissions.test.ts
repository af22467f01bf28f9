import { expect, test } from 'vitest';
import { ALL_PERMISSIONS } from '../access/permissions.ts';
import { canSeeFlag, canSettleFlag, FLAG_AREA_NAMES, type FlagArea } from './flag-permissions.ts';

const areasOf = (may: typeof canSeeFlag, permission: string) => FLAG_AREA_NAMES.filter(area => may([permission], area));

const WHO_SEES: [permission: string, sees: FlagArea[], settles: FlagArea[]][] = [
  ['patient-invoices.track', ['invoice', 'money'], []],
  ['patient-invoices.manage', ['invoice', 'money'], ['invoice', 'money']],
  // `patient-payments.manage` alone isn't enough to settle a flag, since it doesn't let a user see the flag.
  ['patient-payments.manage', [], ['invoice', 'money']],
  ['cash-drawers.count', ['cash'], ['cash']],
  ['work-invoice-list.view', ['lab'], []],
  ['lab-test-results.enter', ['lab'], []],
  ['lab-test-results.approve', ['lab'], ['lab']],
  ['voucher-entries.manage', ['finance'], ['finance']],
  ['finance-reports.view', ['finance'], []],
  ['sync-conflicts.resolve', ['sync'], ['sync']],
];

test.each(WHO_SEES)('%s sees the flags of %j, and settles those of %j', (permission, sees, settles) => {
  expect([areasOf(canSeeFlag, permission), areasOf(canSettleFlag, permission)]).toEqual([sees, settles]);
});

test('no other permission lets a user see or settle a flag', () => {
  const named = WHO_SEES.map(([permission]) => permission);
  const others = [...ALL_PERMISSIONS, 'SYNC-CONFLICTS.RESOLVE'].filter(permission => !named.includes(permission));
  expect(others.flatMap(permission => [...areasOf(canSeeFlag, permission), ...areasOf(canSettleFlag, permission)])).toEqual([]);
});
