import { expect, test } from 'vitest';
import { navFor } from '../menu/menu.ts';
import type { OpenTarget } from '../menu/shell-link.ts';
import { placeOfTarget } from './open-targets.ts';

test.each<[OpenTarget['kind'], string, string | undefined]>([
  ['cash-count', 'cash-drawers.count', 'front-desk'],
  ['cash-count', 'cash-drawers.count voucher-entries.manage', 'money'],
  ['collection', 'finance-reports.view', 'money'],
  // The turnaround report is on the same page, but this user may not see the collection statement.
  ['collection', 'lab-test-results.approve', undefined],
  ['patient-invoice', 'patient-invoice-reports.print', 'front-desk'],
  ['patient', 'patients.read', undefined],
])('a record of the type "%s" opens in the right menu group for a user with %s', (kind, permissions, group) => {
  expect(placeOfTarget(navFor(permissions.split(' ')), kind)?.group).toBe(group);
});
