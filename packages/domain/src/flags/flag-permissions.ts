// Who may see and settle flags, for each area of the lab. A flag is a warning about a record that broke a rule.
import { hasAnyPermission, type Permission } from '../access/permissions.ts';

export const FLAG_AREA_NAMES = ['person', 'invoice', 'money', 'cash', 'lab', 'finance', 'sync'] as const;
export type FlagArea = (typeof FLAG_AREA_NAMES)[number];

interface FlagPermissions {
  see: readonly Permission[];
  settle: readonly Permission[];
}

const INVOICE_FLAGS: FlagPermissions = {
  see: ['patient-invoices.track', 'patient-invoices.manage'],
  settle: ['patient-payments.manage', 'patient-invoices.manage'],
};

/**
 * The permissions to see and to settle flags (warnings about records). A user needs only one of the listed permissions. If a list
 * is empty, nobody has access.
 */
export const FLAG_PERMISSIONS: Readonly<Record<FlagArea, FlagPermissions>> = {
  person: { see: [], settle: [] },
  invoice: INVOICE_FLAGS,
  money: INVOICE_FLAGS,
  cash: { see: ['cash-drawers.count'], settle: ['cash-drawers.count'] },
  lab: {
    see: ['work-invoice-list.view', 'lab-test-results.enter', 'lab-test-results.approve'],
    settle: ['lab-test-results.approve'],
  },
  finance: { see: ['voucher-entries.manage', 'finance-reports.view'], settle: ['voucher-entries.manage'] },
  sync: { see: ['sync-conflicts.resolve'], settle: ['sync-conflicts.resolve'] },
};

export function canSeeFlag(permissions: readonly string[], area: FlagArea): boolean {
  return hasAnyPermission(permissions, FLAG_PERMISSIONS[area].see);
}

export function canSettleFlag(permissions: readonly string[], area: FlagArea): boolean {
  return hasAnyPermission(permissions, FLAG_PERMISSIONS[area].settle);
}
