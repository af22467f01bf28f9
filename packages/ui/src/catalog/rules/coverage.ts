// Finds and describes the sexes and ages for which a parameter has no active reference rule, or more than one.
import type { CatalogParameter, CatalogTest, LabRule } from '@orvane/contracts';
import { agesText, type CheckedSex, isConditional, isInForce, type RuleCoverage, ruleCoverage } from '@orvane/domain';
import { ruleText } from '../tests/master-values.ts';

/** The end of a sentence about saved rules: they apply to new invoices, and not to existing ones. */
export const FROM_NOW_ON = 'flag results from now on. Invoices made before this keep the old rules.';

/** The message after rules were saved. It shows the reference texts, because reports print these texts and not the rules. */
export function savedRulesText({ content }: Pick<CatalogTest, 'content'>, codes: readonly string[]): string {
  const texts = content.parameters
    .filter(({ code }) => codes.includes(code))
    .map(({ code, referenceText }) => `${code} ${referenceText ? `“${referenceText}”` : 'none'}`);
  return `They ${FROM_NOW_ON} Reference text on reports: ${texts.join('; ')}.`;
}

/** Whether reference rules can apply to a parameter. Rules judge only numbers, and hidden parameters have no results. */
export const takesRules = ({ hidden, resultType }: Pick<CatalogParameter, 'hidden' | 'resultType'>): boolean =>
  !hidden && (resultType === 'number' || resultType === 'calculated');

/**
 * Finds the sexes and ages for which no active reference rule applies, or more than one. Suggested rules and rules with a
 * condition don't count, because they never mark a result as high or low.
 */
export const activeCoverage = ({ rules }: Pick<CatalogParameter, 'rules'>): RuleCoverage => ruleCoverage(rules.filter(isInForce));

/**
 * Says how many of a parameter's ranges aren't active. Inactive ranges are only suggestions, and never mark a result as high or
 * low. Null if all ranges are active.
 */
export function inactiveRuleCountText(parameter: Pick<CatalogParameter, 'hidden' | 'resultType' | 'rules'>): string | null {
  const waiting = takesRules(parameter) ? parameter.rules.filter(rule => !isInForce(rule)).length : 0;
  if (waiting === 0) return null;
  return waiting === parameter.rules.length ? 'Not active' : `${waiting} not active`;
}

/**
 * Whether any rule marks results of this parameter as low or high. A rule with a condition never does; its limits are only
 * printed.
 */
export const hasMarkingRule = (parameter: Pick<CatalogParameter, 'hidden' | 'resultType' | 'rules'>): boolean =>
  takesRules(parameter) && parameter.rules.some(rule => isInForce(rule) && !isConditional(rule));

export const hasRangesNotInForce = ({ content }: Pick<CatalogTest, 'content'>): boolean =>
  content.parameters.some(parameter => inactiveRuleCountText(parameter) !== null);

const SEXES: Record<CheckedSex, string> = { male: 'Males', female: 'Females' };

export const sexesText = (sexes: readonly CheckedSex[]): string =>
  sexes.length === 1 && sexes[0] ? SEXES[sexes[0]] : 'Males and females';

type CoverageLine = { kind: 'Gap' | 'Overlap'; words: string };

export function coverageLines({ gaps, overlaps }: RuleCoverage, rules: readonly LabRule[]): CoverageLine[] {
  function named(id: string): string {
    const rule = rules.find(one => one.id === id);
    return rule ? `“${ruleText(rule)}”` : '';
  }
  return [
    ...gaps.map(
      ({ sexes, from, to }): CoverageLine => ({
        kind: 'Gap',
        words: `${sexesText(sexes)} ${agesText(from, to)} match no rule: their results print without H or L.`,
      }),
    ),
    ...overlaps.map(({ ruleIds: [first, second], sex, from, to }): CoverageLine => {
      const whom = sex === null ? 'everyone' : `${sex}s`;
      return { kind: 'Overlap', words: `${named(first)} and ${named(second)} both cover ${whom} ${agesText(from, to)}.` };
    }),
  ];
}

/** The note beside a rule with a condition. Without this note, the limits would seem to apply to everyone. */
export const conditionalRuleNote = (condition: string | null | undefined): string | null =>
  condition ? `Only for “${condition}”. This rule does not mark results H or L.` : null;
