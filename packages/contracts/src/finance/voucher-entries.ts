// Expenses and income of the day book, their voids, and the categories they are sorted by.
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
  /** The day that the entry belongs to, not the day it was typed. */
  labBusinessDay: day,
  categoryId: uuid,
  /** Who was paid, or who paid. */
  payee: requiredText(120),
  amountPaise: positivePaise,
  modeCode: settingCode,
  /** Whether the money went through this counter's drawer. */
  drawer: z.boolean(),
  note: note.nullable(),
  /** The vendor that an expense pays. */
  vendorId: uuid.nullable(),
});
export type VoucherEntryRecorded = z.infer<typeof voucherEntryRecordedSchema>;

export const voucherEntryVoidedSchema = z.strictObject({
  voucherEntryId: uuid,
  reason: requiredText(REASON_MAX),
  /** The day of the void. */
  labBusinessDay: day,
});
export type VoucherEntryVoided = z.infer<typeof voucherEntryVoidedSchema>;

/** Creates the category, or updates the one that has the id. */
export const saveVoucherEntryCategoryRequestSchema = z.strictObject({
  id: uuid,
  kind: entryKind,
  name: requiredText(60),
  retired: z.boolean(),
});
export type SaveVoucherEntryCategoryRequest = z.infer<typeof saveVoucherEntryCategoryRequestSchema>;

export const savedCategorySchema = voucherEntryCategorySchema;
export type SavedCategory = z.infer<typeof savedCategorySchema>;
