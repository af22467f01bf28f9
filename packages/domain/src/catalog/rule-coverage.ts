// Finds ages without a reference rule, and rules that overlap. Unverified rules count too, unless the caller leaves them out.
import type { AgeEdge } from '@orvane/contracts';
import type { Sex } from '../patients/patient.ts';
import { ageInDays, isConditional, pairsOf, type ReferenceRule, sexesOverlap } from './reference-rules.ts';

/** The sexes for which the program checks that the reference rules cover all ages. */
export const CHECKED = ['male', 'female'] as const satisfies readonly Sex[];
export type CheckedSex = (typeof CHECKED)[number];

export type CoveringRule = Pick<ReferenceRule, 'id' | 'sex' | 'ageFrom' | 'ageTo' | 'condition'>;

export interface AgeSpan {
  /** The lower age limit; null means from birth. */
  from: AgeEdge;
  /** The upper age limit; null means no limit. */
  to: AgeEdge;
}

export interface CoverageGap extends AgeSpan {
  sexes: CheckedSex[];
}

export interface CoverageOverlap extends AgeSpan {
  ruleIds: [string, string];
  /** The sex to which both overlapping rules apply. Null means everyone. */
  sex: Sex | null;
}

export interface RuleCoverage {
  gaps: CoverageGap[];
  overlaps: CoverageOverlap[];
}

/** The lower limit of an age range in days. A range without a lower limit starts at birth, which is day 0. */
export function fromDays(edge: AgeEdge): number {
  return edge ? ageInDays(edge) : 0;
}

export function toDays(edge: AgeEdge): number {
  return edge ? ageInDays(edge) : Number.POSITIVE_INFINITY;
}

/** Compares age limits by value and unit. 12 months and 1 year are different limits, though they mean the same age. */
export function sameEdge(a: AgeEdge, b: AgeEdge): boolean {
  return a?.value === b?.value && a?.unit === b?.unit;
}

export function gapsFor(sex: CheckedSex, rules: readonly CoveringRule[]): AgeSpan[] {
  const bands = rules
    .filter(rule => sexesOverlap(rule.sex, sex) && fromDays(rule.ageFrom) < toDays(rule.ageTo))
    .sort((a, b) => fromDays(a.ageFrom) - fromDays(b.ageFrom));

  const gaps: AgeSpan[] = [];
  let reach = 0;
  let reachEdge: AgeEdge = null;
  for (const { ageFrom, ageTo } of bands) {
    if (fromDays(ageFrom) > reach) gaps.push({ from: reachEdge, to: ageFrom });
    if (toDays(ageTo) > reach) {
      reach = toDays(ageTo);
      reachEdge = ageTo;
    }
  }
  if (reach < Number.POSITIVE_INFINITY) gaps.push({ from: reachEdge, to: null });
  return gaps;
}

export function ruleCoverage(rules: readonly CoveringRule[]): RuleCoverage {
  const judged = rules.filter(rule => !isConditional(rule));
  // Rules with conditions don't count, because they never mark a result as low or high. If there are no other rules, no gaps are
  // reported.
  if (judged.length === 0) return { gaps: [], overlaps: [] };
  return { gaps: gapsOf(judged), overlaps: overlapsOf(judged) };
}

function gapsOf(rules: readonly CoveringRule[]): CoverageGap[] {
  const gaps: CoverageGap[] = [];
  for (const sex of CHECKED) {
    for (const gap of gapsFor(sex, rules)) {
      const shared = gaps.find(({ from, to }) => sameEdge(from, gap.from) && sameEdge(to, gap.to));
      if (shared) shared.sexes.push(sex);
      else gaps.push({ sexes: [sex], ...gap });
    }
  }
  return gaps.sort((a, b) => fromDays(a.from) - fromDays(b.from));
}

function overlapsOf(rules: readonly CoveringRule[]): CoverageOverlap[] {
  const overlaps: CoverageOverlap[] = [];
  for (const [first, second] of pairsOf(rules)) {
    if (!sexesOverlap(first.sex, second.sex)) continue;
    const from = fromDays(second.ageFrom) > fromDays(first.ageFrom) ? second.ageFrom : first.ageFrom;
    const to = toDays(second.ageTo) < toDays(first.ageTo) ? second.ageTo : first.ageTo;
    if (fromDays(from) >= toDays(to)) continue;
    overlaps.push({ ruleIds: [first.id, second.id], sex: first.sex ?? second.sex, from, to });
  }
  return overlaps;
}
