// What a test of the catalog holds, in the form that is sent (strict limits) and the form that is read (wider ones).
import { PARAMETER_CODE } from '@orvane/domain/catalog';
import { z } from 'zod';
import { count, displayNameSchema, isNotBlank, letterText, paise, upTo } from '../shared/index.ts';
import { noteCondition, readNoteCondition } from './reference-rules.ts';

/** 10 lakh rupees: the most that a price sent to the server may be. */
export const MAX_PRICE_PAISE = 100_000_000;

/** 30 days: the longest turnaround target that a saved test may have. */
export const MAX_SLO_MINUTES = 43_200;

export const ANALYTE_CODE = /^[a-z][a-z0-9_-]{0,63}$/;

export const RESULT_TYPES = ['number', 'calculated', 'choice', 'text'] as const;
export type ResultType = (typeof RESULT_TYPES)[number];

/** Whether a patient fasts before the sample is taken. */
export const FASTING = ['none', 'preferred', 'required'] as const;
export type Fasting = (typeof FASTING)[number];

/** The parameter fields whose values can cite a source. */
export const VALUE_SOURCE_FIELDS = ['unit', 'method', 'referenceText', 'rules'] as const;

export const price = paise.max(MAX_PRICE_PAISE);

/** Names a field of a test: `name`, `param:HB`, `param:HB.unit` or `param:HB.rules[0]`. */
export const fieldPath = z.string().refine(upTo(200));

export const parameterCode = z.string().regex(PARAMETER_CODE);

const longText = letterText(2000, true);

export const parameterShape = {
  code: parameterCode,
  name: displayNameSchema,
  order: count,
  resultType: z.enum(RESULT_TYPES),
  /** The answers of a choice. */
  options: z.array(letterText(200).refine(isNotBlank)).max(100),
  /** With none listed, a choice earns no mark. */
  normalOptions: z.array(letterText(200)).max(100).optional(),
  unit: letterText(50),
  unitAssumed: z.boolean(),
  method: letterText(100),
  methodAssumed: z.boolean(),
  /** The places that a calculated value is rounded to; null is 2. */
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
  /** By this the counter and price lists find the test. */
  shortCode: letterText(30),
  sampleType: letterText(100),
  /** The turnaround target; null is none. */
  sloMinutes: count.max(MAX_SLO_MINUTES).nullable(),
  aliases: z.array(letterText(100).refine(isNotBlank)).max(20).optional(),
  fasting: z.enum(FASTING).nullish(),
  /** What the patient does beforehand. */
  preparation: longText.optional(),
  container: letterText(100).optional(),
};

export const readTestShape = { ...testShape, sloMinutes: count.nullable() };

/** The order in which the bench enters results; null is the order of the report. */
export const entryOrder = z.array(parameterCode).max(200).nullable();
