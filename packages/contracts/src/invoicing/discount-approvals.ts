// Discounts above the user's own limit, which need approval.
import { z } from 'zod';
import { instant, paise, uuid } from '../shared/index.ts';
import { discountDecision } from './invoices.ts';

export const discountRequestSchema = z.object({
  patientInvoiceId: uuid,
  number: z.string(),
  patientName: z.string(),
  /** The short names of the billed tests and packages. */
  items: z.array(z.string()),
  grossPaise: paise,
  discountPaise: paise,
  requestedBy: z.string(),
  reasonName: z.string().nullable(),
  note: z.string().nullable(),
  placedAt: instant,
});
export type DiscountRequest = z.infer<typeof discountRequestSchema>;

export const patientInvoiceDiscountDecisionRequestSchema = z.strictObject({ decision: discountDecision });

export const decisionSchema = z.object({ patientInvoiceId: uuid, decision: discountDecision });
export type Decision = z.infer<typeof decisionSchema>;
