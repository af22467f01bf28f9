// Reference rules mark results as low, high or normal. Rules that are unverified or have a condition, such as pregnancy, mark
// nothing.
import type { AgeEdge, LabRule } from '@orvane/contracts';
import type { Age, AgeUnit } from '../patients/age.ts';
import type { Sex } from '../patients/patient.ts';
import { numericValue } from './notes.ts';

export type ReferenceRule = Pick<LabRule, 'id' | 'sex' | 'ageFrom' | 'ageTo' | 'low' | 'high' | 'condition' | 'verified'>;

/** The patient's data that decides which reference rule applies. */
export interface RulesPatient {
  sex: Sex;
  ageDays: number;
}

export type RuleMatch = { status: 'no-check' } | { status: 'low' | 'high' | 'normal'; ruleId: string };

/** The length of each age unit in days. Twelve months are exactly one year. */
export const DAYS_PER: Readonly<Record<AgeUnit, number>> = { days: 1, months: 487 / 16, years: 1461 / 4 };

export function ageInDays(age: Age): number {
  return age.value * DAYS_PER[age.unit];
}

export function isConditional(rule: Pick<ReferenceRule, 'condition'>): boolean {
  return Boolean(rule.condition);
}

/** The age band of a rule in days. `from` is included, `to` is not. */
export function band(rule: Pick<ReferenceRule, 'ageFrom' | 'ageTo'>): { from: number; to: number } {
  return {
    from: rule.ageFrom ? ageInDays(rule.ageFrom) : Number.NEGATIVE_INFINITY,
    to: rule.ageTo ? ageInDays(rule.ageTo) : Number.POSITIVE_INFINITY,
  };
}

export function sexesOverlap(a: Sex | null, b: Sex | null): boolean {
  return a === null || b === null || a === b;
}

/**
 * Whether a reference rule is used. Labs copy rules from the master catalog. Until someone at the lab saves a copied rule, it is
 * unverified: its range isn't printed, and it marks no result as high or low.
 */
export const isInForce = ({ verified }: Pick<ReferenceRule, 'verified'>): boolean => verified;

/** Whether a rule is used although nobody has checked its limits since the parameter's unit changed. */
export const isActiveButAssumed = (rule: Pick<ReferenceRule, 'verified'> & { assumed: boolean }): boolean =>
  isInForce(rule) && rule.assumed;

const marks = (rule: ReferenceRule) => isInForce(rule) && !isConditional(rule);

function fits(rule: ReferenceRule, patient: RulesPatient): boolean {
  const { from, to } = band(rule);
  return sexesOverlap(rule.sex, patient.sex) && from <= patient.ageDays && patient.ageDays < to;
}

/** Finds the reference rule that decides whether a patient's numeric results are low, normal or high. */
export function findMarkingRule<Rule extends ReferenceRule>(rules: readonly Rule[], patient: RulesPatient): Rule | undefined {
  const fitting = rules.filter(rule => marks(rule) && fits(rule, patient));
  // A rule for the patient's own sex wins over a rule for everybody, whatever their order. Otherwise the first matching rule
  // wins.
  return fitting.find(({ sex }) => sex !== null) ?? fitting[0];
}

export function matchRule(rules: readonly ReferenceRule[], patient: RulesPatient, entered: string): RuleMatch {
  const value = numericValue(entered);
  const rule = value === null ? undefined : findMarkingRule(rules, patient);
  if (value === null || !rule) return { status: 'no-check' };
  if (rule.low !== null && value < rule.low) return { status: 'low', ruleId: rule.id };
  if (rule.high !== null && value > rule.high) return { status: 'high', ruleId: rule.id };
  return { status: 'normal', ruleId: rule.id };
}

function edgeText({ value, unit }: Age): string {
  return `${value} ${value === 1 ? unit.slice(0, -1) : unit}`;
}

/** An age range in words, such as "from birth to 12 years". */
export function agesText(from: AgeEdge, to: AgeEdge): string {
  if (!to) return from ? `from ${edgeText(from)} on` : 'at every age';
  return `from ${from ? edgeText(from) : 'birth'} to ${edgeText(to)}`;
}

/** Yields every pair of items in a list: the first with each later item, then the second with each later item, and so on. */
export function* pairsOf<T>(list: readonly T[]): Generator<[T, T]> {
  for (const [index, first] of list.entries()) {
    for (const second of list.slice(index + 1)) yield [first, second];
  }
}

/**
 * Finds two rules that both mark results as high or low for the same sex and age, and returns their ids. Their normal values
 * aren't compared.
 */
export function findOverlap(rules: readonly ReferenceRule[]): [string, string] | null {
  for (const [first, second] of pairsOf(rules.filter(marks))) {
    const [a, b] = [band(first), band(second)];
    if (sexesOverlap(first.sex, second.sex) && a.from < b.to && b.from < a.to) return [first.id, second.id];
  }
  return null;
}
