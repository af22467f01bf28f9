// A lab order's copy of a catalog test, made together with the invoice. Results and reports use only this copy. Some values may
// exceed the limits for new catalog tests, because tests saved before these limits must still be billed.
import { z } from 'zod';
import { copiedAgeEdge, entryOrder, parameterShape, readParameterShape, readTestShape, ruleShape } from '../catalog/index.ts';
import { count, letterText, upTo, uuid } from '../shared/index.ts';

/**
 * A copy of a reference range. `verified` says whether the range was active, and not just suggested, when the invoice was made.
 */
export const copiedRule = z.strictObject({
  id: uuid,
  sex: ruleShape.sex,
  ageFrom: copiedAgeEdge,
  ageTo: copiedAgeEdge,
  low: ruleShape.low,
  high: ruleShape.high,
  verified: z.boolean(),
  condition: z.string().refine(upTo(100)).nullish(),
});
export type CopiedRule = z.infer<typeof copiedRule>;

export const copiedParameterSchema = z
  .strictObject(parameterShape)
  .omit({ unitAssumed: true, methodAssumed: true, referenceTextAssumed: true })
  .extend({ decimals: readParameterShape.decimals, rules: z.array(copiedRule).max(100) });
export type CopiedParameter = z.infer<typeof copiedParameterSchema>;

export const copiedTestSchema = z
  .strictObject(readTestShape)
  .omit({ aliases: true })
  .extend({
    testId: uuid,
    departmentName: letterText(200),
    /** The department's position in the catalog's list of departments. */
    departmentOrder: count,
    entryOrder,
    parameters: z.array(copiedParameterSchema).max(200),
  });
export type CopiedTest = z.infer<typeof copiedTestSchema>;
