// Payments as typed at the counter. An amount that nobody typed follows the invoice's total.
import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { parseRupees, rupeesInput } from '../../words/money-text.ts';
import { defaultMode, visibleModes } from '../payment-modes.ts';

export interface PaymentLine {
  /** Empty without one. */
  modeCode: string;
  amount: string;
  /** The person typed the amount. */
  amountEdited: boolean;
}

type Modes = Pick<InvoicingSetup, 'paymentModes'>;

/** The one payment that an invoice begins with: all of it, in the usual way. */
export const firstPayment = (setup: Modes): PaymentLine => ({ modeCode: defaultMode(setup), amount: '', amountEdited: false });

/** In paise; 0 for a text that is no amount. */
export const amountOf = ({ amount }: PaymentLine): number => parseRupees(amount) ?? 0;

export const sumOf = (lines: readonly PaymentLine[]): number => lines.reduce((sum, line) => sum + amountOf(line), 0);

/** The first amount that nobody typed is what the typed ones leave; any other is nothing. */
export function followTotal(lines: readonly PaymentLine[], totalPaise: number | null): PaymentLine[] {
  const rest = (totalPaise ?? 0) - sumOf(lines.filter(({ amountEdited }) => amountEdited));
  const first = lines.find(({ amountEdited }) => !amountEdited);
  return lines.map(line => {
    if (line.amountEdited) return line;
    return { ...line, amount: line === first && rest > 0 ? rupeesInput(rest) : '' };
  });
}

/** Fixes the amounts as they stand, and adds a payment for whatever is then taken off them. */
export function withPayment(lines: readonly PaymentLine[], setup: Modes): PaymentLine[] {
  const unused = visibleModes(setup).find(({ code }) => !lines.some(({ modeCode }) => modeCode === code));
  return [
    ...lines.map(line => ({ ...line, amountEdited: true })),
    { ...firstPayment(setup), ...(unused && { modeCode: unused.code }) },
  ];
}

export const UNREADABLE_PAYMENT = 'Enter each payment in rupees, such as 350 or 420.50.';

export const isUnreadable = ({ amount }: PaymentLine): boolean => amount.trim() !== '' && parseRupees(amount) === null;

/** What is sent of them; null when one can't be read. */
export function patientPaymentsToSend(lines: readonly PaymentLine[]): PatientInvoiceDraft['patientPayments'] | null {
  const paid = lines.filter(({ modeCode }) => modeCode !== '');
  if (paid.some(isUnreadable)) return null;
  return paid
    .map(line => ({ modeCode: line.modeCode, amountPaise: amountOf(line) }))
    .filter(({ amountPaise }) => amountPaise > 0);
}
