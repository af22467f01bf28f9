import { expect, test } from 'vitest';
import { canSeeFlag, canSettleFlag, type FlagArea } from './flag-permissions.ts';

test.each<[FlagArea, string, boolean, boolean]>([
  ['lab', 'lab-test-results.enter', true, false],
  ['lab', 'lab-test-results.approve', true, true],
  // The settle list alone is not enough: a flag nobody showed them cannot be settled.
  ['money', 'patient-payments.manage', false, true],
  ['invoice', 'patient-invoices.track', true, false],
  ['finance', 'finance-reports.view', true, false],
  ['person', 'patient-invoices.manage', false, false],
  ['sync', 'SYNC-CONFLICTS.RESOLVE', false, false],
])('a flag of area %s for %s', (area, permission, sees, settles) => {
  expect([canSeeFlag([permission], area), canSettleFlag([permission], area)]).toEqual([sees, settles]);
});
