// The payments of a new invoice. If the total changes, amounts that the user hasn't typed are calculated again.
import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { parseRupees, rupeesInput } from '../../words/money-text.ts';
import { defaultMode, visibleModes } from '../payment-modes.ts';

export interface PaymentLine {
  /** The code of the payment mode, or an empty text if there is none. */
  modeCode: string;
  amount: string;
  amountEdited: boolean;
}

type Modes = Pick<InvoicingSetup, 'paymentModes'>;

/** A payment in the usual payment mode. Its amount is empty until `followTotal` fills it in. */
export const createPaymentWithoutAmount = (setup: Modes): PaymentLine => ({
  modeCode: defaultMode(setup),
  amount: '',
  amountEdited: false,
});

/** The amount in paise, or 0 if the text is no amount. */
export const amountOf = ({ amount }: PaymentLine): number => parseRupees(amount) ?? 0;

/** A payment without a payment mode can't be saved. So such a payment never reduces the balance that is shown. */
export const hasMode = ({ modeCode }: PaymentLine): boolean => modeCode !== '';

export const sumPayments = (lines: readonly PaymentLine[]): number =>
  lines.filter(hasMode).reduce((sum, line) => sum + amountOf(line), 0);

/**
 * Recalculates the amounts that the user hasn't typed. The first of these becomes the rest of the total, and the others become
 * empty.
 */
export function followTotal(lines: readonly PaymentLine[], totalPaise: number | null): PaymentLine[] {
  const rest = (totalPaise ?? 0) - sumPayments(lines.filter(({ amountEdited }) => amountEdited));
  const first = lines.find(line => !line.amountEdited && hasMode(line));
  return lines.map(line => {
    if (line.amountEdited) return line;
    return { ...line, amount: line === first && rest > 0 ? rupeesInput(rest) : '' };
  });
}

/**
 * Adds a payment without an amount. `followTotal` then sets the amount to the part of the total that the other payments don't
 * cover. The other payments keep their current amounts.
 */
export function addPayment(lines: readonly PaymentLine[], setup: Modes): PaymentLine[] {
  const unused = visibleModes(setup).find(({ code }) => !lines.some(({ modeCode }) => modeCode === code));
  return [
    ...lines.map(line => ({ ...line, amountEdited: true })),
    { ...createPaymentWithoutAmount(setup), ...(unused && { modeCode: unused.code }) },
  ];
}

export const UNREADABLE_PAYMENT = 'Enter each payment in rupees, such as 350 or 420.50.';

export const isUnreadable = ({ amount }: PaymentLine): boolean => amount.trim() !== '' && parseRupees(amount) === null;

/** Converts the typed payments to the format in which they are sent with a new invoice. Returns null if an amount is invalid. */
export function patientPaymentsToSend(lines: readonly PaymentLine[]): PatientInvoiceDraft['patientPayments'] | null {
  const paid = lines.filter(hasMode);
  if (paid.some(isUnreadable)) return null;
  return paid
    .map(line => ({ modeCode: line.modeCode, amountPaise: amountOf(line) }))
    .filter(({ amountPaise }) => amountPaise > 0);
}
