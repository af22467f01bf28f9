// Vendors' invoices and opening balances. Computers send these records to the server and don't keep them afterwards.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { businessContactRequestShape, vendorCategorySchema, vendorSchema } from '../invoicing/index.ts';
import { day, letterText, paise, positivePaise, requiredText, uuid } from '../shared/index.ts';
import { note } from './voucher-entries.ts';

export const vendorInvoiceReceivedSchema = z.strictObject({
  vendorId: uuid,
  labBusinessDay: day,
  amountPaise: positivePaise,
  note: note.nullable(),
  invoiceNumber: letterText(60).nullish(),
  /** The first and last day that an outside lab's invoice covers. */
  periodFrom: day.nullish(),
  periodTo: day.nullish(),
  voucherEntryCategoryId: uuid.nullish(),
  /** For an invoice from an outside lab: true if it charges for tests, false if it charges for something else. */
  forTests: z.boolean().optional(),
});
export type VendorInvoiceReceived = z.infer<typeof vendorInvoiceReceivedSchema>;

export const vendorOpeningBalanceSetSchema = z.strictObject({
  vendorId: uuid,
  asOf: day,
  amountPaise: paise,
  note: note.nullable(),
});
export type VendorOpeningBalanceSet = z.infer<typeof vendorOpeningBalanceSetSchema>;

export const vendorEntryVoidedSchema = z.strictObject({
  /** The id of a vendor's invoice or of an opening balance. */
  vendorEntryId: uuid,
  reason: requiredText(REASON_MAX),
  /** The date on which the record was voided. */
  labBusinessDay: day,
});
export type VendorEntryVoided = z.infer<typeof vendorEntryVoidedSchema>;

/** A request to create a category, or to update the category that has the same id. */
export const saveVendorCategoryRequestSchema = z.strictObject({
  id: uuid,
  name: requiredText(60),
  /** The expense category for invoices from vendors of this kind, unless the user chooses another one. */
  voucherEntryCategoryId: uuid.nullable(),
  retired: z.boolean(),
});
export type SaveVendorCategoryRequest = z.infer<typeof saveVendorCategoryRequestSchema>;

export const savedVendorCategorySchema = vendorCategorySchema;
export type SavedVendorCategory = z.infer<typeof savedVendorCategorySchema>;

const { contactPerson, alternatePhone, email, address } = businessContactRequestShape;

export const saveVendorRequestSchema = z.strictObject({
  id: uuid,
  categoryId: uuid.optional(),
  name: requiredText(120),
  phone: letterText(50).nullable(),
  note: note.nullable(),
  retired: z.boolean(),
  contactPerson,
  alternatePhone,
  email,
  address,
});
export type SaveVendorRequest = z.infer<typeof saveVendorRequestSchema>;

export const savedVendorSchema = vendorSchema.pick({ id: true, name: true, phone: true, retired: true });
export type SavedVendor = z.infer<typeof savedVendorSchema>;
