// The tests that went to one outlab on the invoices of some days, at the cost in force on each invoice's day.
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
  /** Null when no rate was in force. */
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
  /** Every priced line, those of cancelled invoices included: the sample went all the same. */
  totalPaise: money,
  unpricedCount: count,
});
export type VendorOutlabStatement = z.infer<typeof vendorOutlabStatementSchema>;
