// What a person's Home shows, by the same rights as the screens that its blocks open.
import { FLAG_PERMISSIONS, hasAnyPermission, hasPermission, PERMISSION_SETS, type Permission } from '@orvane/domain';

/** How the lab releases results. */
export type Release = {
  /** Someone approves each result first. */
  manualRelease: boolean;
};

/** What waits for a decision: discounts, results, cash that does not agree, changes of the master tests. */
export type WaitingKind = 'discount' | 'result' | 'cash' | 'catalog';

export interface HomeBlocks {
  waiting: WaitingKind[];
  start: { newPatientInvoice: boolean; newPatient: boolean } | null;
  toCollect: boolean;
  readyToPrint: boolean;
  toTest: boolean;
  sentBack: boolean;
  /** The lab's figures, or those of the person's own day. */
  numbers: 'lab' | 'mine' | null;
  flags: boolean;
}

/** Whoever works on invoices has the Patients screen. */
export const DOES_INVOICING: readonly Permission[] = ['patient-invoices.manage', 'patient-payments.manage'];

/** Whoever does such work has figures of their own day. */
export const OWN_WORK: readonly Permission[] = PERMISSION_SETS.myDayReaders;

/** Whoever sees the flags of some area. */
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

/** Flags alone make no Home: their screen stands elsewhere in the menu then. */
export const hasHome = ({ waiting, start, toCollect, readyToPrint, toTest, sentBack, numbers }: HomeBlocks): boolean =>
  waiting.length > 0 || start !== null || toCollect || readyToPrint || toTest || sentBack || numbers !== null;
