// Money as the screens write and read it: whole paise become rupees, basis points per cent. An invoice's standing too.
import type { PatientInvoiceMoneyState } from '@orvane/domain';
import type { PillTone } from '@orvane/ui-kit';

/** Grouped the Indian way: 1,23,456. */
const grouped = (fractionDigits: number) =>
  new Intl.NumberFormat('en-IN', { minimumFractionDigits: fractionDigits, maximumFractionDigits: fractionDigits });
const WHOLE = grouped(0);
const WITH_PAISE = grouped(2);

/** As in ₹350, ₹1,234.50 and -₹50. */
export function formatRupees(paise: number): string {
  const amount = Math.abs(paise);
  return `${paise < 0 ? '-' : ''}₹${(amount % 100 === 0 ? WHOLE : WITH_PAISE).format(amount / 100)}`;
}

/** A signed amount in words, as in +₹50 and −₹500. */
export function signedText(paise: number): string {
  if (paise === 0) return '—';
  return `${paise > 0 ? '+' : '−'}${formatRupees(Math.abs(paise))}`;
}

/** What an amount box starts with; `parseRupees` reads it back. */
export function rupeesInput(paise: number): string {
  return paise % 100 === 0 ? String(paise / 100) : (paise / 100).toFixed(2);
}

/** What a box for one number keeps of a typed text. A sign stays and is judged: without it 8,5 would be 85, and -5 would be 5. */
export const numberCharacters = (text: string): string => text.replace(/[^\d.,-]/g, '');

/** Typed rupees as paise; null for a text that is no amount. */
export function parseRupees(text: string): number | null {
  const typed = text.replace(/\s/g, '').replace(/^₹/, '');
  // A decimal comma: without it "95,5" would be ten times as much.
  if (/,\d{1,2}$/.test(typed)) return null;
  return readHundredths(/^(\d{1,9})(?:\.(\d{1,2}))?$/, typed.replaceAll(',', ''));
}

/** A typed percentage as basis points; null for a text that is none, or above 100. */
export function parsePercent(text: string): number | null {
  const basisPoints = readHundredths(/^(\d{1,3})(?:\.(\d{1,2}))?$/, text.replace(/\s/g, '').replace(/%$/, ''));
  return basisPoints !== null && basisPoints <= 10_000 ? basisPoints : null;
}

/** Put together from digits, since multiplying a decimal by 100 can miss by one. */
function readHundredths(pattern: RegExp, text: string): number | null {
  const [, whole, decimals = ''] = pattern.exec(text) ?? [];
  return whole === undefined ? null : Number(whole + decimals.padEnd(2, '0'));
}

/** As in 10% and 12.5%. */
export const formatPercent = (basisPoints: number): string => `${basisPoints / 100}%`;

type Standing = {
  state: Pick<PatientInvoiceMoneyState, 'cancelled' | 'clientPays' | 'refundDuePaise' | 'balanceDuePaise' | 'discountStatus'>;
};

/** How an invoice stands, as in "₹350 due". */
export function standing({ state }: Standing): string {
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

/** The tone of the pill that holds those words. */
export function standingTone({ state }: { state: Omit<Standing['state'], 'discountStatus'> }): PillTone {
  if (state.cancelled) return state.refundDuePaise > 0 ? 'late' : 'neutral';
  if (state.clientPays) return 'info';
  if (state.refundDuePaise > 0) return 'late';
  return state.balanceDuePaise > 0 ? 'soon' : 'ok';
}
