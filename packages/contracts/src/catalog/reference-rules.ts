// Reference ranges, and notes for certain values. Schemas that begin with `read` are less strict, because older data can exceed
// today's limits.
import { AGE_LIMIT, SEXES, UNITS } from '@orvane/domain/patients';
import { z } from 'zod';
import { letterText } from '../shared/index.ts';

/** The highest age in a reference range: 150 years, converted to each unit. */
export const MAX_AGE = AGE_LIMIT;

const ageUnit = z.enum(UNITS);

/** One end of a rule's age range. Null means no limit. */
export const ageEdge = z
  .strictObject({ value: z.int().min(0), unit: ageUnit })
  .refine(age => age.value <= AGE_LIMIT[age.unit], 'The age is above 150 years')
  .nullable();
export type AgeEdge = z.infer<typeof ageEdge>;

const readAge = { value: z.number().min(0), unit: ageUnit };

export const readAgeEdge = z.object(readAge).nullable();

/**
 * One end of the age range of a reference rule (normal values), as copied into a lab order. Fractions such as 0.5 years are
 * accepted, because older rules can contain them.
 */
export const copiedAgeEdge = z.strictObject(readAge).nullable();

const comparison = { op: z.enum(['>', '>=', '<', '<=']), value: z.number() };
const between = { op: z.literal('between'), low: z.number(), high: z.number() };
const inOrder = (range: { low: number; high: number }): boolean => range.low <= range.high;

/** The condition under which a note is printed. With "between", both limits are included. */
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
  /** The sex to which the rule applies. Null means any. */
  sex: z.enum(SEXES).nullable(),
  /** The age range includes `ageFrom` but not `ageTo`. */
  ageFrom: ageEdge,
  ageTo: ageEdge,
  /** The lowest and highest normal value, both included. Null means no limit. */
  low: z.number().nullable(),
  high: z.number().nullable(),
  /**
   * True if somebody at the lab still has to check the values. They are a guess from the master catalog, or are older than the
   * parameter's current unit.
   */
  assumed: z.boolean(),
  /**
   * When the rule applies, such as "Pregnancy". The program can't check this. So a rule with a condition is only printed on
   * reports and never marks results as high or low.
   */
  condition: letterText(100).nullish(),
};

export const readRuleShape = { ...ruleShape, ageFrom: readAgeEdge, ageTo: readAgeEdge };
