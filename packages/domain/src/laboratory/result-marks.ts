// Decides whether a result is marked as high, low or abnormal, and whether it is so unusual that it may be a typing error.
import type { CopiedParameter, Mark } from '@orvane/contracts';
import { numericValue } from '../catalog/notes.ts';
import { findMarkingRule, type ReferenceRule, type RulesPatient } from '../catalog/reference-rules.ts';

export type FlaggedMark = 'high' | 'low' | 'abnormal';

/** Whether a mark shows an unusual value that someone should look at. */
export function isFlaggedMark(mark: Mark | null): mark is FlaggedMark {
  return mark === 'high' || mark === 'low' || mark === 'abnormal';
}

export function choiceMark({ normalOptions = [] }: Pick<CopiedParameter, 'normalOptions'>, value: string): Mark {
  if (normalOptions.length === 0 || value.trim() === '') return 'no-check';
  return normalOptions.includes(value) ? 'normal' : 'abnormal';
}

/** Returns true if a value is probably a typing error: above five times the high limit, or below a fifth of the low limit. */
export function isImplausible(rules: readonly ReferenceRule[], patient: RulesPatient, entered: string): boolean {
  const value = numericValue(entered);
  const rule = findMarkingRule(rules, patient);
  if (value === null || !rule) return false;
  const { low, high } = rule;
  // A value above five times the high limit is probably a typing error. Negative limits aren't checked, because five times such a
  // limit is even lower. The base excess of a newborn has a negative limit.
  const tooHigh = high !== null && high >= 0 && value > high && value > fiveTimes(high);
  const tooLow = low !== null && low > 0 && value < low && fiveTimes(value) < low;
  return tooHigh || tooLow;
}

/**
 * Multiplies by five to find values so far outside a limit that they may be typing errors. Removes the rounding error: `5 *
 * 0.011` is slightly less than 0.055. This is slow, so call it only for values outside a limit.
 */
const fiveTimes = (value: number) => Number((5 * value).toPrecision(15));
