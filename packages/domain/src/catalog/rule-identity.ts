// Compares reference rules, which say what results are normal. Two rules are the same if their sex, ages, limits and condition
// match.
import type { ReferenceRule } from './reference-rules.ts';
import { sameEdge } from './rule-coverage.ts';

export type RuleIdentity = Pick<ReferenceRule, 'sex' | 'ageFrom' | 'ageTo' | 'low' | 'high' | 'condition'>;

/** Whether an edit changed what a rule says. A changed rule has to be verified again. */
export function ruleIdentityChanged(before: RuleIdentity, after: RuleIdentity): boolean {
  return (
    before.sex !== after.sex ||
    !sameEdge(before.ageFrom, after.ageFrom) ||
    !sameEdge(before.ageTo, after.ageTo) ||
    before.low !== after.low ||
    before.high !== after.high ||
    (before.condition || null) !== (after.condition || null)
  );
}

/**
 * Whether two reference rules (rules for normal results) differ in their sex, ages, limits or condition. Their ids aren't
 * compared, nor whether a user has verified them.
 */
export function rulesDiffer(a: RuleIdentity, b: RuleIdentity): boolean {
  return ruleIdentityChanged(a, b);
}

/** Whether two lists hold the same rules in any order. */
export function sameRules(a: readonly RuleIdentity[], b: readonly RuleIdentity[]): boolean {
  if (a.length !== b.length) return false;
  const left = [...b];
  return a.every(rule => {
    const index = left.findIndex(other => !rulesDiffer(rule, other));
    if (index >= 0) left.splice(index, 1);
    return index >= 0;
  });
}
