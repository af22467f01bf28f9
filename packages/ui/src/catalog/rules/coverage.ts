// Where a parameter's active reference rules leave patients out, or let them fit two rules, in words.
import type { CatalogParameter, CatalogTest, LabRule } from '@orvane/contracts';
import { agesText, type CheckedSex, isConditional, isInForce, type RuleCoverage, ruleCoverage } from '@orvane/domain';
import { ruleText } from '../tests/master-values.ts';

/** What a save of rules changes, and what not. */
export const FROM_NOW_ON = 'flag results from now on. Invoices made before this keep the old rules.';

/** Only numbers are judged by rules, and nobody sees a hidden result. */
export const takesRules = ({ hidden, resultType }: Pick<CatalogParameter, 'hidden' | 'resultType'>): boolean =>
  !hidden && (resultType === 'number' || resultType === 'calculated');

/** Of the verified rules alone: a suggestion marks nobody, so it leaves nobody out. */
export const activeCoverage = ({ rules }: Pick<CatalogParameter, 'rules'>): RuleCoverage => ruleCoverage(rules.filter(isInForce));

/** What a parameter's ranges say of themselves while some of them mark nobody. */
export function notInForceText(parameter: Pick<CatalogParameter, 'hidden' | 'resultType' | 'rules'>): string | null {
  const waiting = takesRules(parameter) ? parameter.rules.filter(rule => !isInForce(rule)).length : 0;
  if (waiting === 0) return null;
  return waiting === parameter.rules.length ? 'Not in force' : `${waiting} not in force`;
}

/** A rule with a condition marks nobody, and prints by itself. */
export const hasMarkingRule = (parameter: Pick<CatalogParameter, 'hidden' | 'resultType' | 'rules'>): boolean =>
  takesRules(parameter) && parameter.rules.some(rule => isInForce(rule) && !isConditional(rule));

export const hasRangesNotInForce = ({ content }: Pick<CatalogTest, 'content'>): boolean =>
  content.parameters.some(parameter => notInForceText(parameter) !== null);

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

/** What must stand beside a rule that holds only sometimes: without it the limits read as everyone's. */
export const conditionText = (condition: string | null | undefined): string | null =>
  condition ? `Only for “${condition}”: it marks no result.` : null;
