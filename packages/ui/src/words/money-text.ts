// Formats and parses amounts of money and percentages, and describes the payment status of an invoice. Amounts are in paise,
// percentages in basis points.
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';

/** Creates a formatter with Indian digit grouping: 1,23,456. */
const grouped = (fractionDigits: number) =>
  new Intl.NumberFormat('en-IN', { minimumFractionDigits: fractionDigits, maximumFractionDigits: fractionDigits });
const WHOLE = grouped(0);
const WITH_PAISE = grouped(2);

/** Formats an amount: "₹350", "₹1,234.50" or "-₹50". */
export function formatRupees(paise: number): string {
  const amount = Math.abs(paise);
  return `${paise < 0 ? '-' : ''}₹${(amount % 100 === 0 ? WHOLE : WITH_PAISE).format(amount / 100)}`;
}

/** Formats an amount with its sign: "+₹50" or "−₹500". Zero becomes a dash. */
export function signedText(paise: number): string {
  if (paise === 0) return '—';
  return `${paise > 0 ? '+' : '−'}${formatRupees(Math.abs(paise))}`;
}

/** Formats an amount for an input field, without "₹" and commas. `parseRupees` can read it. */
export function rupeesInput(paise: number): string {
  return paise % 100 === 0 ? String(paise / 100) : (paise / 100).toFixed(2);
}

/**
 * Removes all characters that can't be part of a number. Commas and minus signs stay, so that "8,5" doesn't become 85, and -5
 * doesn't become 5.
 */
export const keepNumberCharacters = (text: string): string => text.replace(/[^\d.,-]/g, '');

/** Converts a typed amount in rupees to paise. Returns null if the text isn't a valid amount. */
export function parseRupees(text: string): number | null {
  const typed = text.replace(/\s/g, '').replace(/^₹/, '');
  // Refuses a decimal comma. If commas were simply removed, "95,5" would become 955.
  if (/,\d{1,2}$/.test(typed)) return null;
  return readHundredths(/^(\d{1,9})(?:\.(\d{1,2}))?$/, typed.replaceAll(',', ''));
}

/** Converts a typed percentage to basis points. Returns null if the text isn't a valid percentage or is above 100. */
export function parsePercent(text: string): number | null {
  const basisPoints = readHundredths(/^(\d{1,3})(?:\.(\d{1,2}))?$/, text.replace(/\s/g, '').replace(/%$/, ''));
  return basisPoints !== null && basisPoints <= 10_000 ? basisPoints : null;
}

/**
 * Converts a number to hundredths: "12.5" becomes 1250. It joins the digits, because multiplying by 100 can cause rounding
 * errors.
 */
function readHundredths(pattern: RegExp, text: string): number | null {
  const [, whole, decimals = ''] = pattern.exec(text) ?? [];
  return whole === undefined ? null : Number(whole + decimals.padEnd(2, '0'));
}

export const formatPercent = (basisPoints: number): string => `${basisPoints / 100}%`;

type InvoiceWithMoney = {
  state: Pick<PatientInvoiceMoneyState, 'cancelled' | 'clientPays' | 'refundDuePaise' | 'balanceDuePaise' | 'discountStatus'>;
};

/** Describes an invoice's payment status, such as "₹350 due". */
export function paymentStatus({ state }: InvoiceWithMoney): string {
  const { cancelled, clientPays, refundDuePaise, balanceDuePaise, discountStatus } = state;
  const refund = formatRupees(refundDuePaise);
  if (cancelled) return refundDuePaise > 0 ? `Cancelled, refund due ${refund}` : 'Cancelled';
  if (clientPays) return 'On account';
  if (refundDuePaise > 0) return `Refund due ${refund}`;
  if (balanceDuePaise > 0) {
    return `${formatRupees(balanceDuePaise)} due${discountStatus === 'pending' ? ' (provisional)' : ''}`;
  }
  return 'Paid';
}

/** Returns the colour for the payment status. */
export function paymentStatusTone({ state }: { state: Omit<InvoiceWithMoney['state'], 'discountStatus'> }): PillTone {
  if (state.cancelled) return state.refundDuePaise > 0 ? 'late' : 'neutral';
  if (state.clientPays) return 'info';
  if (state.refundDuePaise > 0) return 'late';
  return state.balanceDuePaise > 0 ? 'soon' : 'ok';
}
