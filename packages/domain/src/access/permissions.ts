/** Every permission there is. A company's administrators hold all of them in every lab. */
export const ALL_PERMISSIONS = [
  'patients.read',
  'patients.write',
  'patient-invoices.manage',
  'patient-invoices.track',
  'patient-payments.manage',
  'patient-invoice-discounts.approve',
  'patient-invoice-reports.print',
  'work-invoice-list.view',
  'lab-test-samples.manage',
  'lab-test-results.enter',
  'lab-test-sources.change',
  'lab-test-results.approve',
  'finance-reports.view',
  'voucher-entries.manage',
  'finance-months.close',
  'clients.manage',
  'cash-drawers.count',
  'cash-drawers.remove',
  'catalog-tests.manage',
  'catalog-test-reference-rules.edit',
  'staff.manage',
  'staff-roles.manage',
  'lab-computers.manage',
  'lab-settings.manage',
  'audit-log.view',
  'sync-conflicts.resolve',
] as const;

/**
 * A permission that this version of the program knows. A user's own permissions are plain strings, since a newer server may grant
 * permissions that this version doesn't know.
 */
export type Permission = (typeof ALL_PERMISSIONS)[number];

export function hasPermission(granted: readonly string[], needed: Permission): boolean {
  return granted.includes(needed);
}

export function hasAnyPermission(granted: readonly string[], needed: readonly Permission[]): boolean {
  return needed.some(permission => hasPermission(granted, permission));
}

/** Users with one of these permissions may see the lab's costs for tests, because they enter these costs or pay the vendors. */
export const TEST_COST_READERS = ['lab-settings.manage', 'voucher-entries.manage'] as const satisfies Permission[];

export function seesTestCosts(granted: readonly string[]): boolean {
  return hasAnyPermission(granted, TEST_COST_READERS);
}
