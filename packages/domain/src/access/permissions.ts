/** Every permission, as a company's administrators hold them in every lab. */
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

/** A right that this version names. What people hold is read as any text, since a newer server may grant others. */
export type Permission = (typeof ALL_PERMISSIONS)[number];

export function hasPermission(granted: readonly string[], needed: Permission): boolean {
  return granted.includes(needed);
}

export function hasAnyPermission(granted: readonly string[], needed: readonly Permission[]): boolean {
  return needed.some(permission => hasPermission(granted, permission));
}

/** Who may see what tests cost: the people who set a source's rates and those who pay its vendor. */
export const TEST_COST_READERS = ['lab-settings.manage', 'voucher-entries.manage'] as const satisfies Permission[];

export function seesTestCosts(granted: readonly string[]): boolean {
  return hasAnyPermission(granted, TEST_COST_READERS);
}
