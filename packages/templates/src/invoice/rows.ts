// Builds the rows of a printed invoice. They show its payments and discount as they are at the time of printing.
import type { PatientInvoicePlaced, ReportSetup } from '@orvane/contracts';
import type { Age, PatientInvoiceMoneyState, Sex } from '@orvane/domain';
import { FONT_SIZE, formatDateTime, formatPaise, SMALL_FONT_SIZE } from '../page/index.ts';
import type { TextMeasure } from '../text/index.ts';
import {
  gapRow,
  type InvoiceItem,
  type InvoiceRow,
  makeInvoiceRowBuilders,
  type RowKinds,
  ruleRow,
  SECTION_GAP,
} from './make-invoice-row-builders.ts';

export interface InvoicePayment {
  amountPaise: number;
  /** The name of the payment mode, not its code. */
  mode: string;
  at: string;
}

export interface PatientInvoiceLayoutInput {
  /** The invoice as saved when it was created. */
  patientInvoice: Pick<
    PatientInvoicePlaced,
    'number' | 'patientInvoiceDoctorName' | 'grossPaise' | 'discountPaise' | 'serviceChargePaise' | 'taxPaise' | 'totalPaise'
  > & { placedAt: string; items: readonly InvoiceItem[] };
  state: Pick<
    PatientInvoiceMoneyState,
    'cancelled' | 'clientPays' | 'discountStatus' | 'totalPaise' | 'balanceDuePaise' | 'refundDuePaise'
  >;
  patientPayments: readonly InvoicePayment[];
  patientRefunds: readonly (InvoicePayment & { reason: string })[];
  patient: { name: string; sex: Sex; age: Age; phone: string | null };
  setup: ReportSetup;
  printedAt: string;
  /** The lab's time zone. */
  timeZone: string;
  /** The name of the client that sent the patient, if any. It is printed only if the client pays. */
  clientName: string | null;
}

const deduction = (paise: number): string => `-${formatPaise(paise)}`;

export function rows(input: PatientInvoiceLayoutInput, measure: TextMeasure): InvoiceRow[] {
  const { patientInvoice, state, clientName } = input;
  const kinds = makeInvoiceRowBuilders(measure);
  const { itemRow, amountRow, wideRow } = kinds;
  return [
    wideRow('Invoice', 'bold', 11, 'center', SECTION_GAP),
    ...(state.cancelled ? [wideRow('Cancelled', 'bold', 11, 'center', SECTION_GAP)] : []),
    ...(state.clientPays && clientName ? [wideRow(`Billed to ${clientName}`, 'bold', FONT_SIZE, 'left', SECTION_GAP)] : []),
    ...patientInvoice.items.map((item, index) => itemRow(index + 1, item)),
    gapRow(SECTION_GAP / 2),
    ...totalRows(input, kinds),
    ...(state.clientPays
      ? [gapRow(SECTION_GAP), amountRow('Nothing is due from the patient.', null)]
      : [...moneyRows(input, kinds), ...dueRows(input, kinds)]),
  ];
}

function totalRows({ patientInvoice, state }: PatientInvoiceLayoutInput, kinds: RowKinds): InvoiceRow[] {
  const { amountRow } = kinds;
  const { grossPaise, discountPaise, serviceChargePaise } = patientInvoice;
  const refused = discountPaise > 0 && state.discountStatus === 'refused';
  // A refused discount also changes the tax, which is then charged on the full gross amount.
  const taxPaise = refused ? state.totalPaise - grossPaise - serviceChargePaise : patientInvoice.taxPaise;
  return [
    ruleRow,
    amountRow('Gross', formatPaise(grossPaise)),
    ...(discountPaise > 0 ? [discountRow(discountPaise, state.discountStatus, kinds)] : []),
    ...(serviceChargePaise > 0 ? [amountRow('Service charge', formatPaise(serviceChargePaise))] : []),
    ...(taxPaise > 0 ? [amountRow('Tax', formatPaise(taxPaise))] : []),
    ruleRow,
    amountRow('Total', formatPaise(state.totalPaise), 'bold'),
  ];
}

function discountRow(
  discountPaise: number,
  status: PatientInvoiceMoneyState['discountStatus'],
  { amountRow }: RowKinds,
): InvoiceRow {
  if (status === 'pending') return amountRow('Discount (awaiting approval)', deduction(discountPaise));
  if (status === 'refused') return amountRow('Discount (not approved)', formatPaise(0));
  return amountRow('Discount', deduction(discountPaise));
}

/** The rows that list the payments and refunds made so far. */
function moneyRows(
  { patientPayments, patientRefunds, timeZone }: PatientInvoiceLayoutInput,
  { amountRow }: RowKinds,
): InvoiceRow[] {
  if (patientPayments.length + patientRefunds.length === 0) return [];
  return [
    gapRow(SECTION_GAP),
    ...patientPayments.map(({ mode, at, amountPaise }) =>
      amountRow(`Paid by ${mode}, ${formatDateTime(at, timeZone)}`, formatPaise(amountPaise)),
    ),
    ...patientRefunds.map(({ mode, at, reason, amountPaise }) =>
      amountRow(`Refunded by ${mode}, ${formatDateTime(at, timeZone)}: ${reason}`, deduction(amountPaise)),
    ),
  ];
}

function dueRows({ state }: PatientInvoiceLayoutInput, { amountRow, wideRow }: RowKinds): InvoiceRow[] {
  const { cancelled, refundDuePaise, balanceDuePaise, discountStatus } = state;
  const due = [ruleRow];
  if (refundDuePaise > 0) due.push(amountRow('Refund due', formatPaise(refundDuePaise), 'bold'));
  else if (!cancelled) due.push(amountRow('Balance due', formatPaise(balanceDuePaise), 'bold'));
  if (discountStatus === 'pending' && !cancelled) {
    const warning =
      'The discount is awaiting approval. If it is not approved, the balance due rises by the discount and any tax on it.';
    due.push(gapRow(SECTION_GAP), wideRow(warning, 'italic', SMALL_FONT_SIZE));
  }
  return due;
}
