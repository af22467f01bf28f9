// A discount typed in a new invoice, and how it is checked and shown.
import type { DiscountInput, InvoicingSetup } from '@orvane/contracts';
import { formatRupees, parsePercent, parseRupees } from '../../words/money-text.ts';

export interface DiscountDraft {
  kind: 'percent' | 'amount';
  /** The typed percentage or amount. An empty text means no discount. */
  value: string;
  /** The code of the chosen reason, or `NO_REASON`. */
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

/** The discount as text: "10% · Senior citizen" or "₹200". */
export function discountText(
  { kind, value, reasonCode }: DiscountDraft,
  { patientInvoiceDiscountReasons }: Pick<InvoicingSetup, 'patientInvoiceDiscountReasons'>,
): string {
  const typed = value.trim();
  const amount = kind === 'percent' ? `${typed.replace(/%$/, '')}%` : rupeesText(typed);
  const reason = patientInvoiceDiscountReasons.find(({ code }) => code === reasonCode)?.name;
  return reason ? `${amount} · ${reason}` : amount;
}

/** Formats a typed amount as rupees. If the text isn't a valid amount, it only gets a "₹" in front. */
export function rupeesText(typed: string): string {
  const paise = parseRupees(typed);
  return paise === null ? `₹${typed}` : formatRupees(paise);
}
