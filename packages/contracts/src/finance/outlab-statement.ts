// The tests that were sent to an outside lab in a period, with the cost that was valid on each invoice's date.
import { z } from 'zod';
import { count, day, money, paise, uuid } from '../shared/index.ts';
import { checkDayRange } from './ranges.ts';

export const vendorOutlabStatementQuerySchema = z.strictObject({ vendorId: uuid, from: day, to: day }).superRefine(checkDayRange);
export type VendorOutlabStatementQuery = z.infer<typeof vendorOutlabStatementQuerySchema>;

export const vendorOutlabStatementLineSchema = z.object({
  labTestId: uuid,
  patientInvoiceId: uuid,
  patientInvoiceNumber: z.string(),
  patientInvoiceDay: day,
  patientName: z.string(),
  testId: uuid,
  testName: z.string(),
  /** Null if no cost was set for the invoice's date. */
  costPaise: paise.nullable(),
  patientInvoiceCancelled: z.boolean(),
});
export type VendorOutlabStatementLine = z.infer<typeof vendorOutlabStatementLineSchema>;

export const vendorOutlabStatementSchema = z.object({
  vendorId: uuid,
  vendorName: z.string(),
  from: day,
  to: day,
  lines: z.array(vendorOutlabStatementLineSchema),
  /**
   * The sum of all lines that have a cost. Tests on cancelled invoices are included, because their samples may have been sent to
   * the outside lab.
   */
  totalPaise: money,
  unpricedCount: count,
});
export type VendorOutlabStatement = z.infer<typeof vendorOutlabStatementSchema>;
