// What a test costs the lab at each source (machine or outside lab) that can run it. These costs, called rates, are only added,
// never changed. The valid rate is the one with the latest `fromDay` that isn't in the future.
import { z } from 'zod';
import { count, day, paise, upTo, uuid } from '../shared/index.ts';
import { note } from './voucher-entries.ts';

const newRate = { testId: uuid, costPaise: paise, fromDay: day, note: note.nullable() };

/** A test's new cost at a machine or outside lab. If the request has no `sourceId`, the server finds or creates the source. */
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

/** A test that has a cost at a given machine or outside lab, or that runs there by default. */
export const vendorTestCostSchema = z.object({
  testId: uuid,
  shortCode: z.string(),
  testName: z.string(),
  /** The cost that is valid today, or else the earliest future cost. Null if no cost is set. */
  costPaise: paise.nullable(),
  fromDay: day.nullable(),
  isDefault: z.boolean(),
});
export type VendorTestCost = z.infer<typeof vendorTestCostSchema>;

const trimmedName = (max: number) => z.string().trim().min(1).refine(upTo(max));

/** The rows of an imported file with the rates of outside labs. */
export const rateListRequestSchema = z.strictObject({
  rows: z
    .array(z.strictObject({ shortCode: trimmedName(30), outlab: trimmedName(200), costPaise: paise, fromDay: day }))
    .min(1)
    .max(5000),
});
export type RateListRequest = z.infer<typeof rateListRequestSchema>;

/** The response when rates of outside labs are imported or previewed. It has one line for each row of the request. */
export const rateListAnswerSchema = z.object({
  lines: z.array(
    z.object({
      shortCode: z.string(),
      outlab: z.string(),
      testId: uuid.nullable(),
      testName: z.string().nullable(),
      vendorId: uuid.nullable(),
      /** The test's cost at this outside lab today, or null if there is none. */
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
