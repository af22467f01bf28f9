// The end-of-day statement of one computer or the whole lab. It shows what was billed, what was received, what was refunded, and
// what is still owed.
import type {
  CancelledRow,
  CashDrawerCountRow,
  CashDrawerRemovalRow,
  CollectedRow,
  CollectionStatement,
  EntryKind,
  InvoiceRow,
} from '@orvane/contracts';
import type { Totals } from '../invoicing/totals.ts';
import { byInstant, byPatientInvoice, instantIn, isCash, sum } from './money-records.ts';

interface Recorded {
  /** The computer on which the record was made. */
  labComputerId: string;
}

interface Paid extends Recorded {
  amountPaise: number;
  modeCode: string;
}

/** An invoice with its totals. The discount is already subtracted from `totalPaise`, unless it was refused. */
export interface InvoiceOfStatement extends Totals, Recorded {
  id: string;
  number: string;
  patientName: string;
  clientName: string | null;
  items: readonly { name: string }[];
  serviceChargePaise: number;
  clientPays: boolean;
  staffName: string;
  placedAt: string;
  /** The invoice's cancellation, or null. If two computers both cancelled it, the first cancellation counts. */
  cancellation: (Recorded & { at: string; reason: string | null }) | null;
}

export interface PaymentOfStatement extends Paid {
  id: string;
  patientInvoiceId: string;
  takenAt: string;
}

export interface EntryOfStatement extends Paid {
  kind: EntryKind;
  drawer: boolean;
  /** Set if the entry was voided. A voided entry isn't counted, even if it was voided after the statement's range. */
  void: object | null;
  recordedAt: string;
}

export interface StatementInput {
  from: string;
  to: string;
  /** The computer that the statement is for. Missing if the statement is for the whole lab. */
  labComputerId?: string;
  patientInvoices: readonly InvoiceOfStatement[];
  patientPayments: readonly PaymentOfStatement[];
  patientRefunds: readonly (Paid & { givenAt: string })[];
  entries: readonly EntryOfStatement[];
  counts: readonly CashDrawerCountRow[];
  removals: readonly CashDrawerRemovalRow[];
}

/**
 * Whether the patient paid when the invoice was made. The payment and the invoice then have the same time. But a cash payment
 * must come after the last cash count. If the computer's clock was set back to before that count, the payment gets a later time,
 * and this returns false.
 */
export function atInvoicing(
  payment: Pick<PaymentOfStatement, 'takenAt'>,
  invoice: Pick<InvoiceOfStatement, 'placedAt'> | undefined,
): boolean {
  return invoice !== undefined && Date.parse(payment.takenAt) === Date.parse(invoice.placedAt);
}

export function collectionStatement(input: StatementInput): CollectionStatement {
  const { from, to, patientInvoices } = input;
  const here = ({ labComputerId }: Recorded) => input.labComputerId === undefined || labComputerId === input.labComputerId;
  const inRange = (at: string) => instantIn(at, from, to);
  const byEnd = (at: string) => Date.parse(at) <= Date.parse(to);

  const invoiceOf = new Map(patientInvoices.map(invoice => [invoice.id, invoice]));
  const isAtInvoicing = (payment: PaymentOfStatement) => atInvoicing(payment, invoiceOf.get(payment.patientInvoiceId));
  const cancelledIds = new Set(
    patientInvoices.filter(({ cancellation }) => cancellation && byEnd(cancellation.at)).map(({ id }) => id),
  );

  // Payments received at other computers aren't in this computer's statement, but they reduce what is still owed on an invoice.
  const paid = input.patientPayments.filter(({ takenAt }) => byEnd(takenAt));
  const received = paid.filter(here);
  const paidFor = byPatientInvoice(paid);
  const receivedFor = byPatientInvoice(received.filter(isAtInvoicing));

  const placed = patientInvoices
    .filter(invoice => here(invoice) && inRange(invoice.placedAt))
    .sort(byInstant(({ placedAt }) => placedAt));
  const invoices = placed.map(invoice => invoiceRow(invoice, cancelledIds.has(invoice.id), receivedFor.get(invoice.id)));
  const standing = placed.filter(({ id }) => !cancelledIds.has(id));
  const standingRows = invoices.filter(({ cancelled }) => !cancelled);

  const taken = received.filter(({ takenAt }) => inRange(takenAt));
  const takenAtInvoicing = taken.filter(isAtInvoicing);
  const paidAtInvoicing = cashAndDigital(takenAtInvoicing);
  const cancelledPaid = cashAndDigital(takenAtInvoicing.filter(({ patientInvoiceId }) => cancelledIds.has(patientInvoiceId)));

  const paidLater = taken.filter(payment => !isAtInvoicing(payment)).sort(byInstant(({ takenAt }) => takenAt));
  const paidLaterSums = cashAndDigital(paidLater);
  const pendingCollected = paidLater.map(payment => collectedRow(payment, invoiceOf.get(payment.patientInvoiceId), from));

  const patientRefunds = cashAndDigital(input.patientRefunds.filter(refund => here(refund) && inRange(refund.givenAt)));
  const entries = input.entries.filter(entry => here(entry) && !entry.void && inRange(entry.recordedAt));
  const drawerEntries = entries.filter(({ drawer }) => drawer);
  const drawerExpensesPaise = sum(drawerEntries.filter(isExpense), amountOf);
  const drawerIncomePaise = sum(drawerEntries, amountOf) - drawerExpensesPaise;
  const outsideDrawer = entries.filter(entry => !entry.drawer && isExpense(entry));

  return {
    invoices,
    pendingCollected,
    cancelled: patientInvoices
      .flatMap(({ cancellation, ...invoice }) =>
        cancellation && here(cancellation) && inRange(cancellation.at) ? cancelledRow(invoice, cancellation) : [],
      )
      .sort(byInstant(({ at }) => at)),
    summary: {
      patientInvoiceCount: standing.length,
      netPaise: sum(standingRows, row => row.netPaise),
      discountPaise: sum(standingRows, row => row.discountPaise),
      serviceChargePaise: sum(standing, invoice => invoice.serviceChargePaise),
      taxPaise: sum(standing, invoice => invoice.taxPaise),
      creditPaise: sum(standingRows, row => (row.credit ? row.netPaise : 0)),
      cashAtInvoicingPaise: paidAtInvoicing.cashPaise - cancelledPaid.cashPaise,
      onlineAtInvoicingPaise: paidAtInvoicing.digitalPaise - cancelledPaid.digitalPaise,
      cancelledPaid,
      pendingMarkedPaise: sum(standingRows, row => row.pendingPaise),
      pendingCollected: {
        ...paidLaterSums,
        olderPatientInvoicesPaise: sum(pendingCollected, row => (row.olderPatientInvoice ? row.cashPaise + row.digitalPaise : 0)),
      },
      stillUnpaidPaise: sum(standing, ({ id, clientPays, totalPaise }) =>
        clientPays ? 0 : Math.max(0, totalPaise - sum(paidFor.get(id) ?? [], amountOf)),
      ),
      // `onlineTotalPaise` and `netCashPaise` include cancelled invoices, so that the statement agrees with the drawer and the
      // bank.
      onlineTotalPaise: paidAtInvoicing.digitalPaise + paidLaterSums.digitalPaise,
      netCashPaise:
        paidAtInvoicing.cashPaise + paidLaterSums.cashPaise - patientRefunds.cashPaise - drawerExpensesPaise + drawerIncomePaise,
      patientRefunds,
      drawerExpensesPaise,
      drawerIncomePaise,
      outsideDrawerExpensesPaise: cashAndDigital(outsideDrawer).cashPaise,
    },
    counts: input.counts.filter(count => here(count) && inRange(count.at)).sort(byInstant(({ at }) => at)),
    removals: input.removals.filter(removal => here(removal) && inRange(removal.at)).sort(byInstant(({ at }) => at)),
  };
}

const amountOf = ({ amountPaise }: Paid) => amountPaise;
const isExpense = ({ kind }: EntryOfStatement) => kind === 'expense';

function cashAndDigital(rows: readonly Paid[]): { cashPaise: number; digitalPaise: number } {
  const cashPaise = sum(
    rows.filter(({ modeCode }) => isCash(modeCode)),
    amountOf,
  );
  return { cashPaise, digitalPaise: sum(rows, amountOf) - cashPaise };
}

function invoiceRow(invoice: InvoiceOfStatement, cancelled: boolean, received: readonly Paid[] = []): InvoiceRow {
  const receivedPaise = sum(received, amountOf);
  return {
    patientInvoiceId: invoice.id,
    number: invoice.number,
    patientName: invoice.patientName,
    clientName: invoice.clientName,
    items: invoice.items.map(({ name }) => name),
    totalPaise: invoice.grossPaise + invoice.serviceChargePaise + invoice.taxPaise,
    discountPaise: invoice.discountPaise,
    netPaise: invoice.totalPaise,
    receivedPaise,
    pendingPaise: invoice.clientPays ? 0 : invoice.totalPaise - receivedPaise,
    staffName: invoice.staffName,
    placedAt: invoice.placedAt,
    credit: invoice.clientPays,
    cancelled,
  };
}

/**
 * Creates the statement's row for a payment received after the invoice was created. If the statement covers only some invoices,
 * `invoice` is undefined for payments of the others. The row then has no invoice number and no patient name.
 */
function collectedRow(payment: PaymentOfStatement, invoice: InvoiceOfStatement | undefined, from: string): CollectedRow {
  return {
    patientPaymentId: payment.id,
    patientInvoiceId: payment.patientInvoiceId,
    number: invoice?.number ?? '',
    patientName: invoice?.patientName ?? '',
    takenAt: payment.takenAt,
    modeCode: payment.modeCode,
    olderPatientInvoice: !invoice || Date.parse(invoice.placedAt) < Date.parse(from),
    ...cashAndDigital([payment]),
  };
}

function cancelledRow(
  invoice: Pick<InvoiceOfStatement, 'id' | 'number' | 'patientName' | 'totalPaise'>,
  { at, reason }: { at: string; reason: string | null },
): CancelledRow {
  const { id, number, patientName, totalPaise } = invoice;
  return { patientInvoiceId: id, number, patientName, netPaise: totalPaise, reason: reason ?? '', at };
}
