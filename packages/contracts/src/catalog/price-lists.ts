// Schemas for importing a price list from a file. The import changes prices only: it never adds, removes or renames a test.
import { z } from 'zod';
import { count, paise, upTo, uuid } from '../shared/index.ts';

/** This request is sent to two routes with the same rows: first to get a preview, then to apply the prices. */
export const priceListRequestSchema = z.strictObject({
  rows: z
    .array(z.strictObject({ shortCode: z.string().trim().min(1).refine(upTo(30)), pricePaise: paise }))
    .min(1)
    .max(5000),
});
export type PriceListRequest = z.infer<typeof priceListRequestSchema>;

export const priceListAnswerSchema = z.object({
  lines: z.array(
    z.object({
      shortCode: z.string(),
      testId: uuid.nullable(),
      name: z.string().nullable(),
      beforePaise: paise.nullable(),
      afterPaise: paise,
      state: z.enum(['changed', 'unchanged', 'refused']),
      problem: z.enum(['NOT_FOUND', 'REPEATED']).nullable(),
    }),
  ),
  changed: count,
  refused: count,
});
export type PriceListAnswer = z.infer<typeof priceListAnswerSchema>;
