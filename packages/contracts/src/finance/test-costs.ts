// What a test costs the lab at each place it can run. A rate is added and never changed; the latest that has begun is in force.
import { z } from 'zod';
import { count, day, paise, upTo, uuid } from '../shared/index.ts';
import { note } from './voucher-entries.ts';

const newRate = { testId: uuid, costPaise: paise, fromDay: day, note: note.nullable() };

/** Names the place one way: the server finds or makes the source of an equipment or a vendor. */
export const addTestSourceRateRequestSchema = z.union([
  z.strictObject({ ...newRate, sourceId: uuid }),
  z.strictObject({ ...newRate, equipmentId: uuid }),
  z.strictObject({ ...newRate, vendorId: uuid }),
]);
export type AddTestSourceRateRequest = z.infer<typeof addTestSourceRateRequestSchema>;

export const testSourceRateLineSchema = z.object({
  id: uuid,
  testId: uuid,
  sourceId: uuid,
  costPaise: paise,
  fromDay: day,
  note: z.string().nullable(),
  sourceName: z.string(),
  sourceKind: z.enum(['in-house', 'outlab']),
  sourceRetired: z.boolean(),
  vendorId: uuid.nullable(),
});
export type TestSourceRateLine = z.infer<typeof testSourceRateLineSchema>;

/** One test that a place performs: each that has a rate there, and each that runs there by default. */
export const vendorTestCostSchema = z.object({
  testId: uuid,
  shortCode: z.string(),
  testName: z.string(),
  /** Today's cost, or the earliest to come; null when the place has no rate for the test. */
  costPaise: paise.nullable(),
  fromDay: day.nullable(),
  isDefault: z.boolean(),
});
export type VendorTestCost = z.infer<typeof vendorTestCostSchema>;

const trimmedName = (max: number) => z.string().trim().min(1).refine(upTo(max));

/** The rows of a file of outlab rates. */
export const rateListRequestSchema = z.strictObject({
  rows: z
    .array(z.strictObject({ shortCode: trimmedName(30), outlab: trimmedName(200), costPaise: paise, fromDay: day }))
    .min(1)
    .max(5000),
});
export type RateListRequest = z.infer<typeof rateListRequestSchema>;

/** Answers the preview and the apply alike, a line for each row sent. */
export const rateListAnswerSchema = z.object({
  lines: z.array(
    z.object({
      shortCode: z.string(),
      outlab: z.string(),
      testId: uuid.nullable(),
      testName: z.string().nullable(),
      vendorId: uuid.nullable(),
      /** The rate in force now. */
      currentPaise: paise.nullable(),
      costPaise: paise,
      fromDay: day,
      state: z.enum(['new', 'unchanged', 'refused']),
      problem: z
        .enum(['TEST_NOT_FOUND', 'OUTLAB_NOT_FOUND', 'OUTLAB_AMBIGUOUS', 'RATE_BACKDATED', 'RATE_EXISTS', 'REPEATED'])
        .nullable(),
    }),
  ),
  added: count,
  refused: count,
});
export type RateListAnswer = z.infer<typeof rateListAnswerSchema>;
