// What the lab owes its vendors: the balance of each vendor, and the invoices and payments behind it.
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
      /**
       * Why the record was voided. If the record's month was already closed, `voided` stays false. A second line with the same
       * reason then reverses the amount.
       */
      voidReason: z.string().nullish(),
      invoiceNumber: z.string().nullable(),
      periodFrom: day.nullable(),
      periodTo: day.nullable(),
      /**
       * What an outside lab should charge for the days from `periodFrom` to `periodTo`, according to this lab's own records. Null
       * if these dates are missing.
       */
      statementTotalPaise: money.nullish(),
      late: z.boolean(),
      /** True if the line reverses a voided record. `voidReason` says why. */
      reversal: z.boolean(),
    }),
  ),
  /** Tests that were sent to an outside lab but aren't covered by any of its invoices yet. */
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
