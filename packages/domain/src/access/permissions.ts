/** Permissions are plain texts such as `patient-invoices.manage`; one that this version does not know grants nothing. */
export function hasPermission(granted: readonly string[], needed: string): boolean {
  return granted.includes(needed);
}

export function hasAnyPermission(granted: readonly string[], needed: readonly string[]): boolean {
  return needed.some(permission => hasPermission(granted, permission));
}

/** Who may see what tests cost: the people who set a source's rates and those who pay its vendor. */
export const TEST_COST_READERS = ['lab-settings.manage', 'voucher-entries.manage'] as const;

export function seesTestCosts(granted: readonly string[]): boolean {
  return hasAnyPermission(granted, TEST_COST_READERS);
}
