// The permissions that each request needs. The application and the lab's server check the same sets.
import { hasAnyPermission, hasPermission, type Permission, TEST_COST_READERS } from './permissions.ts';

/**
 * The permissions that a request needs. A plain list needs any one of its permissions. The object form needs every permission in
 * `all`, and at least one from each list in `any`.
 */
export type PermissionNeed = readonly Permission[] | { all: readonly Permission[]; any?: readonly (readonly Permission[])[] };

export function holds(permissions: readonly string[], need: PermissionNeed): boolean {
  if (!('all' in need)) return hasAnyPermission(permissions, need);
  const { all, any = [] } = need;
  return all.every(one => hasPermission(permissions, one)) && any.every(one => hasAnyPermission(permissions, one));
}

export const PERMISSION_SETS = {
  staff: ['staff.manage'],
  staffRoles: ['staff-roles.manage'],
  labComputers: ['lab-computers.manage'],
  settings: ['lab-settings.manage'],
  catalog: ['catalog-tests.manage'],
  verify: ['catalog-test-reference-rules.edit'],
  invoices: ['patient-invoices.manage'],
  patientPayments: ['patient-payments.manage'],
  patientInvoices: ['patient-invoices.track', 'patient-invoices.manage', 'patient-payments.manage'],
  approvals: ['patient-invoice-discounts.approve'],
  clients: ['clients.manage'],
  myDayReaders: ['patient-invoices.manage', 'patient-payments.manage', 'patient-invoice-reports.print', 'lab-test-results.enter'],
  toCollectReaders: ['patient-payments.manage', 'patient-invoices.manage'],
  workInvoiceListReaders: [
    'work-invoice-list.view',
    'patient-invoice-reports.print',
    'patient-invoices.track',
    'lab-test-samples.manage',
    'lab-test-results.enter',
  ],
  bench: ['work-invoice-list.view'],
  samples: ['lab-test-samples.manage'],
  results: ['lab-test-results.enter'],
  approvers: ['lab-test-results.approve'],
  releaseReaders: ['work-invoice-list.view', 'lab-test-results.approve'],
  stopOrReopen: ['patient-invoices.track', 'lab-test-samples.manage', 'lab-test-results.approve'],
  sloBreach: ['lab-test-results.enter', 'lab-test-samples.manage'],
  expenses: ['voucher-entries.manage'],
  drawerReaders: ['cash-drawers.count', 'cash-drawers.remove'],
  statementHereReaders: ['cash-drawers.count', 'finance-reports.view'],
  statementLabReaders: ['finance-reports.view'],
  sales: ['finance-reports.view'],
  dayBookReaders: { all: ['finance-reports.view'], any: [TEST_COST_READERS] },
  monthClosers: { all: ['finance-months.close'], any: [TEST_COST_READERS] },
  turnaround: ['finance-reports.view', 'lab-test-results.approve'],
  vendorReaders: { all: [], any: [['voucher-entries.manage', 'finance-reports.view'], TEST_COST_READERS] },
  vendorEditors: ['voucher-entries.manage', 'lab-settings.manage'],
  vendorCategoryReaders: ['voucher-entries.manage', 'finance-reports.view', 'lab-settings.manage'],
  sourceDayReaders: ['lab-test-sources.change', 'voucher-entries.manage'],
  sourceChangers: ['lab-test-sources.change'],
  costReaders: TEST_COST_READERS,
  equipmentReaders: ['catalog-tests.manage', 'lab-settings.manage', 'lab-test-sources.change', 'voucher-entries.manage'],
  equipmentWriters: ['catalog-tests.manage', 'lab-settings.manage'],
  clientSetup: { all: ['clients.manage', 'lab-settings.manage'] },
  /** Each of these permissions lets a user see at least one of the reports that can be printed or exported as tables. */
  tableReaders: [
    'finance-reports.view',
    'voucher-entries.manage',
    'cash-drawers.count',
    'cash-drawers.remove',
    'clients.manage',
    'lab-test-results.approve',
  ],
  reportPrinters: ['patient-invoice-reports.print'],
  patientInvoicePrinters: ['patient-invoice-reports.print', 'patient-invoices.manage'],
} as const satisfies Record<string, PermissionNeed>;

/** Users with any of these permissions may import and export table files, such as price lists and outside lab rates. */
export const TABLE_FILE_USERS = [
  'catalog-tests.manage',
  'lab-settings.manage',
  'voucher-entries.manage',
] as const satisfies Permission[];
