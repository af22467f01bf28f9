// Decides which parts of the Home page a user sees. The permissions are the same as for the pages that these parts open.
import { FLAG_PERMISSIONS, hasAnyPermission, hasPermission, PERMISSION_SETS, type Permission } from '@orvane/domain';

/** How the lab releases test results. */
export type Release = {
  /** Whether a person must approve each result before it is released. */
  manualRelease: boolean;
};

/** Tasks that wait for a decision: discount requests, test results, cash counts that don't match, and updates to tests. */
export type WaitingKind = 'discount' | 'result' | 'cash' | 'catalog';

export interface HomeBlocks {
  waiting: WaitingKind[];
  start: { newPatientInvoice: boolean; newPatient: boolean } | null;
  toCollect: boolean;
  readyToPrint: boolean;
  toTest: boolean;
  sentBack: boolean;
  /** Whether Home shows the whole lab's figures, the user's own figures, or none. */
  numbers: 'lab' | 'mine' | null;
  flags: boolean;
}

/** Users with one of these permissions see the Patients page. */
export const DOES_INVOICING: readonly Permission[] = ['patient-invoices.manage', 'patient-payments.manage'];

/**
 * On the Home screen, users with one of these permissions see how much they have done today. Users who may see the whole lab's
 * figures see those instead.
 */
export const OWN_WORK: readonly Permission[] = PERMISSION_SETS.myDayReaders;

/** Users with one of these permissions can see at least some flags (warnings about records). */
export const FLAG_SEERS: readonly Permission[] = [...new Set(Object.values(FLAG_PERMISSIONS).flatMap(({ see }) => see))];

export function homeBlocksFor(permissions: readonly string[], { manualRelease }: Release): HomeBlocks {
  const may = (...needed: Permission[]) => needed.every(permission => hasPermission(permissions, permission));
  const waiting: Record<WaitingKind, boolean> = {
    discount: may('patient-invoice-discounts.approve'),
    result: manualRelease && may('lab-test-results.approve', 'work-invoice-list.view'),
    cash: may('cash-drawers.remove'),
    catalog: may('catalog-tests.manage'),
  };
  const start = {
    newPatientInvoice: may('patient-invoices.manage', 'patients.read'),
    newPatient: may('patients.write', 'patients.read') && hasAnyPermission(permissions, DOES_INVOICING),
  };
  const tests = may('work-invoice-list.view', 'lab-test-results.enter');
  return {
    waiting: (Object.keys(waiting) as WaitingKind[]).filter(kind => waiting[kind]),
    start: start.newPatientInvoice || start.newPatient ? start : null,
    toCollect: may('patient-payments.manage'),
    readyToPrint: may('patient-invoice-reports.print'),
    toTest: tests,
    sentBack: tests,
    numbers: may('finance-reports.view') ? 'lab' : hasAnyPermission(permissions, OWN_WORK) ? 'mine' : null,
    flags: hasAnyPermission(permissions, FLAG_SEERS),
  };
}

/** True if the user's Home page has anything to show. */
export const hasHome = ({ waiting, start, toCollect, readyToPrint, toTest, sentBack, numbers }: HomeBlocks): boolean =>
  waiting.length > 0 || start !== null || toCollect || readyToPrint || toTest || sentBack || numbers !== null;
