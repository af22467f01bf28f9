// What was taken off the invoices of some days, and what was paid back or cancelled. Every answer is open.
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
  /** What was asked for; a refused discount counts in no total. */
  discountPaise: money,
  /** "applied" lay within the giver's own limit; the others went to the discount approvals. */
  status: z.enum(['applied', 'approved', 'refused', 'waiting']),
  reasonName: z.string().nullable(),
  note: z.string().nullable(),
  givenBy: z.string(),
  decidedBy: z.string().nullable(),
});
export type DiscountLine = z.infer<typeof discountLineSchema>;

/** A refund made after its invoice was cancelled has no line of its own: it stands in the cancellation's `paidBack`. */
export const undoneLineSchema = z.object({
  kind: z.enum(['refund', 'cancellation']),
  id: uuid,
  patientInvoiceId: uuid,
  number: z.string(),
  day,
  at: instant,
  patientName: z.string(),
  items: z.array(z.string()),
  /** Of a cancellation: the invoice's total less the refunds before it. */
  amountPaise: money,
  /** By the payment mode's name. */
  paidBack: z.array(z.object({ mode: z.string(), amountPaise: money })),
  /** Paid on the invoice and not yet given back. */
  owedBackPaise: money,
  reason: z.string(),
  by: z.string(),
});
export type UndoneLine = z.infer<typeof undoneLineSchema>;

export const discountsAndRefundsSchema = z.object({
  from: day,
  to: day,
  /** The gross of the invoices whose discounts are listed. */
  salesBeforeDiscountPaise: money,
  /** Every invoice placed on these days, cancelled ones too, refunds not taken off. */
  salesPaise: money,
  discounts: z.array(discountLineSchema),
  undone: z.array(undoneLineSchema),
});
export type DiscountsAndRefunds = z.infer<typeof discountsAndRefundsSchema>;
