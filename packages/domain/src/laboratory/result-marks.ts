// What a value earns: its mark, and whether it lies so far outside the range that it was perhaps typed wrongly.
import type { CopiedParameter, Mark } from '@orvane/contracts';
import { numericValue } from '../catalog/notes.ts';
import { decidingRule, type ReferenceRule, type RulesPatient } from '../catalog/reference-rules.ts';

export type FlaggedMark = 'high' | 'low' | 'abnormal';

/** Does this mark call for a look? Values that nothing can judge yet have no mark. */
export function isFlaggedMark(mark: Mark | null): mark is FlaggedMark {
  return mark === 'high' || mark === 'low' || mark === 'abnormal';
}

export function choiceMark({ normalOptions = [] }: Pick<CopiedParameter, 'normalOptions'>, value: string): Mark {
  if (normalOptions.length === 0 || value.trim() === '') return 'no-check';
  return normalOptions.includes(value) ? 'normal' : 'abnormal';
}

/** Is a value above five times the high limit, or below a fifth of the low one, of the rule that marks it? */
export function isImplausible(rules: readonly ReferenceRule[], patient: RulesPatient, entered: string): boolean {
  const value = numericValue(entered);
  const rule = decidingRule(rules, patient);
  if (value === null || !rule) return false;
  const { low, high } = rule;
  // Five times a limit below zero lies inside the range, as for a newborn's base excess.
  const tooHigh = high !== null && high >= 0 && value > high && value > fiveTimes(high);
  const tooLow = low !== null && low > 0 && value < low && fiveTimes(value) < low;
  return tooHigh || tooLow;
}

/** Free of binary noise: five times 0.011 is 0.055, not a little less. Slow, so asked only of values outside a limit. */
const fiveTimes = (value: number) => Number((5 * value).toPrecision(15));
