// What vendors charge the lab and what it already owed them. Computers push these records; the server alone keeps them.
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
  /** The vendor's own number. */
  invoiceNumber: letterText(60).nullish(),
  /** The period that an outlab's invoice covers. */
  periodFrom: day.nullish(),
  periodTo: day.nullish(),
  voucherEntryCategoryId: uuid.nullish(),
  /** Of an outlab: whether it charges for tests it ran. */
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
  /** A vendor charge or an opening balance. */
  vendorEntryId: uuid,
  reason: requiredText(REASON_MAX),
  /** The day of the void. */
  labBusinessDay: day,
});
export type VendorEntryVoided = z.infer<typeof vendorEntryVoidedSchema>;

/** Creates the category, or updates the one that has the id; so does the save of a vendor. */
export const saveVendorCategoryRequestSchema = z.strictObject({
  id: uuid,
  name: requiredText(60),
  /** What charges of its vendors count as, unless another category is chosen. */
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
