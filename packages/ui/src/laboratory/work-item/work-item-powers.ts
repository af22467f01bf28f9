// What the user may do with the invoice that is shown on the screen.
import { hasAnyPermission, hasPermission, PERMISSION_SETS, type Permission } from '@orvane/domain';
import { moneyPowersOf } from '../../invoicing/money-page/invoice-money.ts';

/** The actions that the user may take in the table of tests. */
export interface LinePowers {
  /** Whether the user may mark a test as not done, and reopen it. */
  stopOrReopen: boolean;
  sloBreachReason: boolean;
  /** Whether the user may choose whose work to keep if two computers worked on the same test. */
  chooseChain: boolean;
  changeSource: boolean;
}

export const NO_LINE_POWERS: LinePowers = {
  stopOrReopen: false,
  sloBreachReason: false,
  chooseChain: false,
  changeSource: false,
};

export function powersOf(permissions: readonly string[]) {
  const may = (permission: Permission) => hasPermission(permissions, permission);
  const mayAny = (set: readonly Permission[]) => hasAnyPermission(permissions, set);
  const seesWork = may('work-invoice-list.view');
  const money = moneyPowersOf(permissions);
  return {
    /** Whether the user may see the measured values and the history of each test. */
    seesWork,
    enters: seesWork && may('lab-test-results.enter'),
    collects: may('lab-test-samples.manage'),
    prints: may('patient-invoice-reports.print'),
    money,
    takesPayments: money.canPay,
    opensMoney: money.canPay || money.canCancel,
    revises: seesWork && may('lab-test-results.approve'),
    documents: mayAny(PERMISSION_SETS.patientInvoicePrinters),
    editsPatients: may('patients.write') && may('patients.read'),
    changesSources: may('lab-test-sources.change'),
    /** Whether the user may read the invoicing setup. The back end refuses it to users who may only view invoices. */
    readsMoneySetup:
      mayAny(PERMISSION_SETS.patientInvoices) &&
      mayAny(['patient-invoices.manage', 'patient-payments.manage', 'voucher-entries.manage']),
    seesMoney: mayAny([...PERMISSION_SETS.patientInvoices, ...PERMISSION_SETS.reportPrinters]),
    linePowers: {
      stopOrReopen: mayAny(PERMISSION_SETS.stopOrReopen),
      sloBreachReason: mayAny(PERMISSION_SETS.sloBreach),
      chooseChain: may('lab-test-results.approve'),
      changeSource: may('lab-test-sources.change'),
    } satisfies LinePowers,
  };
}

export type WorkItemPowers = ReturnType<typeof powersOf>;
