// A discount as typed at the counter.
import type { DiscountInput, InvoicingSetup } from '@orvane/contracts';
import { formatRupees, parsePercent, parseRupees } from '../../words/money-text.ts';

export interface DiscountDraft {
  kind: 'percent' | 'amount';
  /** Blank is no discount. */
  value: string;
  /** Or `NO_REASON`. */
  reasonCode: string;
  note: string;
}

export const NO_REASON = '';

export const NO_DISCOUNT: DiscountDraft = { kind: 'percent', value: '', reasonCode: NO_REASON, note: '' };

export const DISCOUNT_KINDS: readonly { value: DiscountDraft['kind']; label: string }[] = [
  { value: 'percent', label: 'Percent (%)' },
  { value: 'amount', label: 'Amount (₹)' },
];

const READS = {
  percent: { parse: parsePercent, problem: 'Enter the discount as a percent up to 100, such as 10.' },
  amount: { parse: parseRupees, problem: 'Enter the discount in rupees, such as 20 or 20.50.' },
};

type ReadDiscount = { problem: string } | { problem: null; discount: DiscountInput | null };

export function readDiscount({ kind, value, reasonCode, note }: DiscountDraft): ReadDiscount {
  if (!value.trim()) return { problem: null, discount: null };
  const { parse, problem } = READS[kind];
  const read = parse(value);
  if (read === null) return { problem };
  const why = { reasonCode: reasonCode || null, note: note.trim() || null };
  const discount: DiscountInput = kind === 'percent' ? { kind, basisPoints: read, ...why } : { kind, amountPaise: read, ...why };
  return { problem: null, discount: read > 0 ? discount : null };
}

/** As in "10% · Senior citizen" and "₹200". */
export function discountText(
  { kind, value, reasonCode }: DiscountDraft,
  { patientInvoiceDiscountReasons }: Pick<InvoicingSetup, 'patientInvoiceDiscountReasons'>,
): string {
  const typed = value.trim();
  const amount = kind === 'percent' ? `${typed.replace(/%$/, '')}%` : rupeesText(typed);
  const reason = patientInvoiceDiscountReasons.find(({ code }) => code === reasonCode)?.name;
  return reason ? `${amount} · ${reason}` : amount;
}

/** A typed amount as rupees, as it stands when it can't be read. */
export function rupeesText(typed: string): string {
  const paise = parseRupees(typed);
  return paise === null ? `₹${typed}` : formatRupees(paise);
}
