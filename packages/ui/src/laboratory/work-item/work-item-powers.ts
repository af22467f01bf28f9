// What a person may do on an open invoice.
import { hasAnyPermission, hasPermission, PERMISSION_SETS, type Permission } from '@orvane/domain';
import { moneyPowersOf } from '../../invoicing/money-page/invoice-money.ts';

/** What the tests table may offer. */
export interface LinePowers {
  /** Mark a test not done, and reopen it. */
  stopOrReopen: boolean;
  sloBreachReason: boolean;
  /** Choose which of two computers' work stands. */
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
    /** Sees what was measured, and each test's steps. */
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
    /** At the front desk; whoever may only follow invoices is refused the setup that it needs. */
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
