// What the lab owes its vendors, in sum and line by line. Every answer is open.
import { z } from 'zod';
import { businessContactShape } from '../invoicing/index.ts';
import { day, money, uuid } from '../shared/index.ts';

export const vendorBalanceSchema = z.object({
  id: uuid,
  name: z.string(),
  categoryId: uuid,
  categoryName: z.string(),
  categoryKey: z.string().nullable(),
  owedPaise: money,
  retired: z.boolean().optional(),
  ...businessContactShape,
  lastInvoiceDay: day.nullish(),
});
export type VendorBalance = z.infer<typeof vendorBalanceSchema>;

export const vendorTabSchema = z.object({
  id: uuid,
  name: z.string(),
  owedPaise: money,
  broughtForwardPaise: money.optional(),
  lines: z.array(
    z.object({
      id: uuid,
      kind: z.enum(['vendor-opening-balance', 'vendor-invoice', 'vendor-payment']),
      day,
      amountPaise: money,
      note: z.string().nullable(),
      voided: z.boolean(),
      /** Also of a line that counts on, since its month was closed when it was voided. */
      voidReason: z.string().nullish(),
      invoiceNumber: z.string().nullable(),
      periodFrom: day.nullable(),
      periodTo: day.nullable(),
      /** What the lab's own outlab statement says for the period. */
      statementTotalPaise: money.nullish(),
      late: z.boolean(),
      /** Takes back a voided record, for the reason in `voidReason`. */
      reversal: z.boolean(),
    }),
  ),
  /** An outlab's tests whose cost none of its invoices covers yet. */
  notInvoiced: z
    .object({
      totalPaise: money,
      lines: z.array(
        z.object({
          labTestId: uuid,
          patientInvoiceNumber: z.string(),
          testName: z.string(),
          patientInvoiceDay: day,
          costPaise: money,
        }),
      ),
    })
    .nullable(),
});
export type VendorTab = z.infer<typeof vendorTabSchema>;
