// The fields of a test in the catalog. `testShape` and `parameterShape` have strict limits for requests; the `read…` shapes also
// accept older data.
import { PARAMETER_CODE } from '@orvane/domain/catalog';
import { z } from 'zod';
import { count, displayNameSchema, isNotBlank, letterText, paise, upTo } from '../shared/index.ts';
import { noteCondition, readNoteCondition } from './reference-rules.ts';

/**
 * The highest price in a request that saves a single test or package: 1,000,000 rupees. Imported price lists have no such limit.
 */
export const MAX_PRICE_PAISE = 100_000_000;

/** The longest turnaround target of a test: 30 days. */
export const MAX_SLO_MINUTES = 43_200;

export const ANALYTE_CODE = /^[a-z][a-z0-9_-]{0,63}$/;

export const RESULT_TYPES = ['number', 'calculated', 'choice', 'text'] as const;
export type ResultType = (typeof RESULT_TYPES)[number];

/** How important it is that the patient fasts before the sample is taken. */
export const FASTING = ['none', 'preferred', 'required'] as const;
export type Fasting = (typeof FASTING)[number];

/** The fields of a parameter for which the master catalog can name a source, such as a textbook. */
export const VALUE_SOURCE_FIELDS = ['unit', 'method', 'referenceText', 'rules'] as const;

export const price = paise.max(MAX_PRICE_PAISE);

/** The path of a field in a test, such as `name`, `param:HB`, `param:HB.unit` or `param:HB.rules[0]`. */
export const fieldPath = z.string().refine(upTo(200));

export const parameterCode = z.string().regex(PARAMETER_CODE);

const longText = letterText(2000, true);

export const parameterShape = {
  code: parameterCode,
  name: displayNameSchema,
  order: count,
  resultType: z.enum(RESULT_TYPES),
  /** The values that users can choose from, for a parameter of type `choice`. */
  options: z.array(letterText(200).refine(isNotBlank)).max(100),
  /** The normal values of a parameter of type `choice`. If there are none, results aren't marked as normal or abnormal. */
  normalOptions: z.array(letterText(200)).max(100).optional(),
  unit: letterText(50),
  unitAssumed: z.boolean(),
  method: letterText(100),
  methodAssumed: z.boolean(),
  /** The number of decimal places to which a calculated value is rounded. Null means 2. */
  decimals: z.int().min(0).max(6).nullable(),
  referenceText: longText,
  referenceTextAssumed: z.boolean(),
  formula: z.string().refine(upTo(1000)).nullable(),
  fixedNote: longText,
  conditionalNotes: z.array(z.strictObject({ condition: noteCondition, text: longText })).max(20),
  analyteCode: z.string().regex(ANALYTE_CODE).nullish(),
};

export const readParameterShape = {
  ...parameterShape,
  decimals: z.int().min(0).max(10).nullable(),
  conditionalNotes: z.array(z.object({ condition: readNoteCondition, text: longText })).max(20),
};

export const testShape = {
  name: displayNameSchema,
  departmentCode: letterText(50).refine(isNotBlank),
  /** The code by which the front desk and price lists find the test. */
  shortCode: letterText(30),
  sampleType: letterText(100),
  /** The turnaround target in minutes. Null means no target. */
  sloMinutes: count.max(MAX_SLO_MINUTES).nullable(),
  aliases: z.array(letterText(100).refine(isNotBlank)).max(20).optional(),
  fasting: z.enum(FASTING).nullish(),
  /** What the patient must do before the sample is taken. */
  preparation: longText.optional(),
  container: letterText(100).optional(),
};

export const readTestShape = { ...testShape, sloMinutes: count.nullable() };

/** The order in which the results are entered. Null means the order on the report. */
export const entryOrder = z.array(parameterCode).max(200).nullable();
