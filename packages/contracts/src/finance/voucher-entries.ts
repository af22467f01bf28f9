// The lab's expenses and income, the records that void them, and their categories.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { settingCode, voucherEntryCategorySchema } from '../invoicing/index.ts';
import { day, letterText, positivePaise, requiredText, uuid } from '../shared/index.ts';

export const NOTE_MAX = 500;

export const note = letterText(NOTE_MAX);

export const entryKind = voucherEntryCategorySchema.shape.kind;
export type EntryKind = z.infer<typeof entryKind>;

export const voucherEntryRecordedSchema = z.strictObject({
  kind: entryKind,
  /** The date to which the entry belongs. It may be earlier than the date on which it was entered. */
  labBusinessDay: day,
  categoryId: uuid,
  /** The person or company that was paid or that paid. */
  payee: requiredText(120),
  amountPaise: positivePaise,
  modeCode: settingCode,
  /** Whether the money went through the cash drawer of the computer on which the entry was made. */
  drawer: z.boolean(),
  note: note.nullable(),
  /** The vendor to whom an expense was paid, or null. */
  vendorId: uuid.nullable(),
});
export type VoucherEntryRecorded = z.infer<typeof voucherEntryRecordedSchema>;

export const voucherEntryVoidedSchema = z.strictObject({
  voucherEntryId: uuid,
  reason: requiredText(REASON_MAX),
  /** The date on which the entry was voided. */
  labBusinessDay: day,
});
export type VoucherEntryVoided = z.infer<typeof voucherEntryVoidedSchema>;

/** Creates a category, or updates the one with the same id. */
export const saveVoucherEntryCategoryRequestSchema = z.strictObject({
  id: uuid,
  kind: entryKind,
  name: requiredText(60),
  retired: z.boolean(),
});
export type SaveVoucherEntryCategoryRequest = z.infer<typeof saveVoucherEntryCategoryRequestSchema>;

export const savedCategorySchema = voucherEntryCategorySchema;
export type SavedCategory = z.infer<typeof savedCategorySchema>;
