// What a test's results are judged by: reference ranges for a sex and an age band, and notes that a value sets off.
// Most shapes come twice: the sent form is strict and carries today's limits, the read form takes what was saved before them.
import { AGE_LIMIT, SEXES, UNITS } from '@orvane/domain/patients';
import { z } from 'zod';
import { letterText } from '../shared/index.ts';

/** The oldest age a saved rule may name: 150 years, in each unit. */
export const MAX_AGE = AGE_LIMIT;

const ageUnit = z.enum(UNITS);

/** One end of a rule's age band; null leaves the band open there. */
export const ageEdge = z
  .strictObject({ value: z.int().min(0), unit: ageUnit })
  .refine(age => age.value <= AGE_LIMIT[age.unit], 'The age is above 150 years')
  .nullable();
export type AgeEdge = z.infer<typeof ageEdge>;

const readAge = { value: z.number().min(0), unit: ageUnit };

export const readAgeEdge = z.object(readAge).nullable();

/** The edge as a lab order copies it: a stored one, fractions and all, but with no further keys. */
export const copiedAgeEdge = z.strictObject(readAge).nullable();

const comparison = { op: z.enum(['>', '>=', '<', '<=']), value: z.number() };
const between = { op: z.literal('between'), low: z.number(), high: z.number() };
const inOrder = (range: { low: number; high: number }): boolean => range.low <= range.high;

/** When a conditional note prints; both ends of "between" count. */
export const noteCondition = z.discriminatedUnion('op', [
  z.strictObject(comparison),
  z.strictObject(between).refine(inOrder, 'low is above high'),
]);
export type NoteCondition = z.infer<typeof noteCondition>;

export const readNoteCondition = z.discriminatedUnion('op', [
  z.object(comparison),
  z.object(between).refine(inOrder, 'low is above high'),
]);

export const ruleShape = {
  /** Null is any sex. */
  sex: z.enum(SEXES).nullable(),
  /** The start of the band counts, its end does not. */
  ageFrom: ageEdge,
  ageTo: ageEdge,
  /** Both limits are normal values themselves; null is no limit. */
  low: z.number().nullable(),
  high: z.number().nullable(),
  /** Taken from values that the master catalog only assumed and nobody here has confirmed. */
  assumed: z.boolean(),
  /** A rule with a condition is printed but never marks a result. */
  condition: letterText(100).nullish(),
};

export const readRuleShape = { ...ruleShape, ageFrom: readAgeEdge, ageTo: readAgeEdge };
