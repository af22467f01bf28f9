// The report of discounts, refunds and cancelled invoices in a period.
import { z } from 'zod';
import { day, instant, money, uuid } from '../shared/index.ts';

export const discountLineSchema = z.object({
  patientInvoiceId: uuid,
  number: z.string(),
  day,
  placedAt: instant,
  patientName: z.string(),
  items: z.array(z.string()),
  grossPaise: money,
  /** The requested discount. It stays here even if it was refused, but then it isn't included in any total. */
  discountPaise: money,
  /** `applied` means that the discount was within the user's own limit, so nobody had to approve it. */
  status: z.enum(['applied', 'approved', 'refused', 'waiting']),
  reasonName: z.string().nullable(),
  note: z.string().nullable(),
  givenBy: z.string(),
  decidedBy: z.string().nullable(),
});
export type DiscountLine = z.infer<typeof discountLineSchema>;

/** A refund or a cancelled invoice. Refunds made after a cancellation are listed in the cancellation's `paidBack`. */
export const undoneLineSchema = z.object({
  kind: z.enum(['refund', 'cancellation']),
  id: uuid,
  patientInvoiceId: uuid,
  number: z.string(),
  day,
  at: instant,
  patientName: z.string(),
  items: z.array(z.string()),
  /**
   * For a refund, the amount that was paid back. For a cancellation, the invoice's total minus earlier refunds, even if the
   * patient hasn't paid it all. `paidBack` is the money that was actually returned.
   */
  amountPaise: money,
  paidBack: z.array(z.object({ mode: z.string(), amountPaise: money })),
  /** The amount that the lab still has to pay back. */
  owedBackPaise: money,
  reason: z.string(),
  by: z.string(),
});
export type UndoneLine = z.infer<typeof undoneLineSchema>;

export const discountsAndRefundsSchema = z.object({
  from: day,
  to: day,
  /** The sum of the item prices on all invoices placed in the period, before discounts. Cancelled invoices are left out. */
  salesBeforeDiscountPaise: money,
  /** The sum of all invoices created in the period. Cancelled invoices are included, and refunds aren't subtracted. */
  salesPaise: money,
  discounts: z.array(discountLineSchema),
  undone: z.array(undoneLineSchema),
});
export type DiscountsAndRefunds = z.infer<typeof discountsAndRefundsSchema>;
