/*
 * Checks the payloads for entries, cash counts, vendors, statements and exported tables. Objects
 * written out here are strict, so unknown keys are rejected, while the schemas for saving extend
 * shared contracts with an optional `id`. Two schemas also reshape their input after checking it,
 * so handlers receive a different object from the one the window sent.
 */
import {
  day,
  dayRangeQuerySchema,
  instantRangeQuerySchema,
  money,
  saveVendorCategoryRequestSchema,
  saveVendorRequestSchema,
  saveVoucherEntryCategoryRequestSchema,
  tabularReportSchema,
  uuid,
} from '@orvane/contracts';
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { modeCode, text } from './shared.ts';

/**
 * The limit comes from the domain package, so that this check and the domain use the same maximum
 * length.
 */
const financeReason = text(REASON_MAX);
const financeNote = financeReason.nullable();

/**
 * `note` and `vendorId` can be null but can't be left out, because a nullable field still has to
 * be present.
 */
export const entryInputSchema = z.strictObject({
  kind: z.enum(['expense', 'income']),
  labBusinessDay: day,
  categoryId: uuid,
  payee: text(120),
  amountPaise: money,
  modeCode,
  drawer: z.boolean(),
  note: financeNote,
  vendorId: uuid.nullable(),
});
/**
 * `targetId` alone doesn't say which kind of record is meant, so `target` has to be sent with it.
 */
export const voidEntrySchema = z.strictObject({
  target: z.enum(['voucher-entry', 'vendor-entry']),
  targetId: uuid,
  reason: financeReason,
});
/**
 * A correction contains the complete new entry, not just the changed fields, and it has to pass
 * the same checks as an entry made from scratch.
 */
export const correctEntrySchema = z.strictObject({ targetId: uuid, reason: financeReason, replacement: entryInputSchema });
export const entriesForDaySchema = z.strictObject({ labBusinessDay: day });

export const countCashSchema = z.strictObject({ countedPaise: money, reason: financeNote, checkedById: uuid.nullable() });
export const removeCashSchema = z.strictObject({ amountPaise: money, note: financeNote });

/**
 * The nullish fields may be null or missing, whereas `note` has to be sent even if it is null.
 */
export const vendorInvoiceSchema = z.strictObject({
  vendorId: uuid,
  labBusinessDay: day,
  amountPaise: money,
  note: financeNote,
  invoiceNumber: text(60).nullish(),
  periodFrom: day.nullish(),
  periodTo: day.nullish(),
  voucherEntryCategoryId: uuid.nullish(),
  forTests: z.boolean().optional(),
});
export const vendorOpeningBalanceSchema = z.strictObject({ vendorId: uuid, asOf: day, amountPaise: money, note: financeNote });

/**
 * The time range of a statement, or of the ledger of a cash drawer. It contains no computer id, because each type of request is
 * either for this computer or for the whole lab.
 */
export const statementHereSchema = z
  .strictObject({ from: z.string(), to: z.string() })
  .pipe(instantRangeQuerySchema)
  .transform(({ from, to }) => ({ from, to }));

/**
 * The id is separated from the range of days, so that everything except `id` ends up in `query`.
 * `safeExtend` keeps the refinements of the range.
 */
export const vendorTabSchema = dayRangeQuerySchema.safeExtend({ id: uuid }).transform(({ id, ...query }) => ({ id, query }));

/**
 * With an optional `id`, the same schema fits both a new category and an existing one. The next
 * two schemas work the same way.
 */
export const saveCategorySchema = saveVoucherEntryCategoryRequestSchema.extend({ id: uuid.optional() });
export const saveVendorSchema = saveVendorRequestSchema.extend({ id: uuid.optional() });
export const saveVendorCategorySchema = saveVendorCategoryRequestSchema.extend({ id: uuid.optional() });

export const testSourceRatesSchema = z.strictObject({ testId: uuid });
export const vendorTestCostsSchema = z.strictObject({ vendorId: uuid });
export const sourceTestCostsSchema = z.strictObject({ sourceId: uuid });

/** A table to export. `period` is null if the table doesn't cover a range of days. */
export const exportSchema = z.strictObject({ report: tabularReportSchema, period: dayRangeQuerySchema.nullable() });
