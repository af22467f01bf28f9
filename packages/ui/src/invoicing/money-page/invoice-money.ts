// Calculates what an invoice's money page shows. Take the balances from `state`. The total minus payments plus refunds would be
// wrong, because the patient doesn't owe refunded money again.
import type { PatientInvoiceView } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { hasPermission } from '@orvane/domain';
import { formatPercent, formatRupees } from '../../words/money-text.ts';

/** What the user may do with an invoice's money. */
type MoneyPowers = {
  /** Whether the user may take payments and give refunds. */
  canPay: boolean;
  canCancel: boolean;
};

export const moneyPowersOf = (permissions: readonly string[]): MoneyPowers => ({
  canPay: hasPermission(permissions, 'patient-payments.manage'),
  canCancel: hasPermission(permissions, 'patient-invoices.manage'),
});

/** Formats an amount to subtract, such as a discount or a refund, with a true minus sign (−). */
export const formatMinusRupees = (paise: number): string => `−${formatRupees(paise)}`;

export type InvoiceMoney = ReturnType<typeof buildInvoiceMoneyView>;

export function buildInvoiceMoneyView(
  view: PatientInvoiceView,
  { clients }: Pick<InvoicingSetup, 'clients'>,
  powers: MoneyPowers,
) {
  const { patientInvoice: invoice, state } = view;
  const { discountStatus, cancelled, clientPays } = state;
  const refused = discountStatus === 'refused';
  const canRefund = !clientPays && powers.canPay && state.paidPaise > state.refundedPaise;
  return {
    grossPaise: invoice.grossPaise,
    discountPaise: refused ? 0 : invoice.discountPaise,
    discountLabel: discountLabel(invoice, discountStatus),
    hasDiscount: invoice.discount !== null || invoice.discountPaise > 0,
    serviceChargePaise: invoice.serviceChargePaise,
    // The stored tax is for the discounted price, so it is wrong if the discount was refused.
    taxPaise: refused ? state.totalPaise - invoice.grossPaise - invoice.serviceChargePaise : invoice.taxPaise,
    totalPaise: state.totalPaise,
    /** How much higher the total is because the discount was refused. */
    risePaise: state.totalPaise - invoice.totalPaise,
    paidPaise: state.paidPaise,
    refundedPaise: state.refundedPaise,
    balanceDuePaise: state.balanceDuePaise,
    refundDuePaise: state.refundDuePaise,
    /** The name of the client who pays instead of the patient, or null. */
    client: clientPays ? (clients.find(({ id }) => id === invoice.clientId)?.name ?? 'the client') : null,
    cancelled,
    isPending: discountStatus === 'pending' && !cancelled,
    isRefused: refused && !cancelled,
    payable: !clientPays && powers.canPay && !cancelled && state.balanceDuePaise > 0,
    canRefund,
    /** True if the lab owes money to the patient and the user may refund it. A refund is then the next step. */
    refundFirst: canRefund && state.refundDuePaise > 0,
    canCancel: powers.canCancel && !cancelled,
  };
}

const DISCOUNT_STATUS: Partial<Record<PatientInvoiceView['state']['discountStatus'], string>> = {
  pending: ', waiting for approval',
  approved: ', approved',
  refused: ', refused',
};

function discountLabel(
  { discount }: PatientInvoiceView['patientInvoice'],
  status: PatientInvoiceView['state']['discountStatus'],
): string {
  if (!discount) return 'Discount';
  const given = discount.kind === 'percent' ? formatPercent(discount.basisPoints) : formatRupees(discount.amountPaise);
  return `Discount (${given}${DISCOUNT_STATUS[status] ?? ''})`;
}

export type TotalLine = { label: string; value: string; strong?: boolean; warn?: boolean };

/** The rows of the totals, from the price of the tests to the balance due. */
export function totalLines(money: InvoiceMoney): TotalLine[] {
  const { client, refundDuePaise } = money;
  const some = (paise: number, label: string) => (paise > 0 ? [{ label, value: formatRupees(paise) }] : []);
  const lines: TotalLine[] = [
    { label: 'Tests and packages', value: formatRupees(money.grossPaise) },
    ...(money.hasDiscount ? [{ label: money.discountLabel, value: formatRupees(-money.discountPaise) }] : []),
    ...some(money.serviceChargePaise, 'Service charge'),
    ...some(money.taxPaise, 'Tax'),
    { label: 'Total', value: formatRupees(money.totalPaise), strong: true },
  ];
  if (client !== null) return [...lines, { label: 'Account', value: client }];
  return [
    ...lines,
    { label: 'Paid', value: formatRupees(money.paidPaise) },
    ...some(money.refundedPaise, 'Refunded'),
    {
      label: balanceLabel(money),
      value: refundDuePaise > 0 ? formatMinusRupees(refundDuePaise) : formatRupees(money.balanceDuePaise),
      strong: true,
      warn: refundDuePaise > 0,
    },
  ];
}

/**
 * The label of the balance. The balance is provisional while a discount waits for approval, because refusing the discount would
 * raise the balance.
 */
export const balanceLabel = ({ isPending }: InvoiceMoney): string => (isPending ? 'Balance due (provisional)' : 'Balance due');
