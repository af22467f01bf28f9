// Formats a test's reference ranges. Most reports print the adults' ranges beside the result and the children's ranges below it,
// whatever the patient's age. Blood counts have too many ranges for this. So each age group has its own blood count, which
// prints only this group's ranges.
import { type Age, ageInDays, band } from '@orvane/domain';
import type { DemoRule } from './writing.ts';

const GROWN_UPS = { male: 'Men', female: 'Women' } as const;
const CHILDREN = { male: ' (boys)', female: ' (girls)' } as const;

const servesGrownUps = ({ ageFrom, ageTo }: DemoRule): boolean =>
  ageTo === null || (ageFrom?.unit === 'years' && ageFrom.value >= 18);

/** Returns the reference ranges for adults as text, one on each line. */
export function referenceText(rules: readonly DemoRule[]): string {
  const limits = limitsOf(rules);
  const ranges = rules.filter(servesGrownUps);
  return ranges
    .map(rule => {
      const isOneOfSome = ranges.some(other => other !== rule && other.sex === rule.sex);
      const leavesOutChildren = rule.ageFrom !== null && ranges.length === rules.length;
      const ages = isOneOfSome || leavesOutChildren ? agesOf(rule) : '';
      if (rule.sex) return `${GROWN_UPS[rule.sex]}${ages && ` ${ages}`}: ${limits(rule)}`;
      return ages ? `All ${ages}: ${limits(rule)}` : limits(rule);
    })
    .join('\n');
}

const ageText = ({ value, unit }: Age): string => `${value} ${value === 1 ? unit.slice(0, -1) : unit}`;

/**
 * The ages of a rule for adults, such as "18 - 49 years" or "from 50 years". A rule that ends at 50 years no longer covers a
 * patient of 50, so the last age is 49.
 */
const agesOf = ({ ageFrom, ageTo }: DemoRule): string =>
  ageFrom && ageTo ? `${ageFrom.value} - ${ageTo.value - 1} years` : ageFrom ? `from ${ageText(ageFrom)}` : '';

/** Returns the normal ranges for children, such as "Children under 1 month: 14 - 22; under 1 year: 11.1 - 14.1". */
export function childrenNote(rules: readonly DemoRule[]): string {
  const limits = limitsOf(rules);
  const ranges = rules.filter(rule => !servesGrownUps(rule));
  const worded = ranges.map(
    rule => `${rule.ageTo ? `under ${ageText(rule.ageTo)}` : ''}${rule.sex ? CHILDREN[rule.sex] : ''}: ${limits(rule)}`,
  );
  return worded.length > 0 ? `Children ${worded.join('; ')}` : '';
}

const INFANCY_ENDS = ageInDays({ value: 1, unit: 'years' });
const CHILDHOOD_ENDS = ageInDays({ value: 12, unit: 'years' });
const AGES = {
  infants: { from: 0, to: INFANCY_ENDS },
  children: { from: INFANCY_ENDS, to: CHILDHOOD_ENDS },
};

/**
 * Returns the reference ranges for infants or children as text, one on each line: "Under 6 years: 11.0 - 14.0", then "From 6
 * years: 11.5 - 15.5". The ranges must be the same for boys and girls.
 */
export function formatChildRanges(group: keyof typeof AGES, rules: readonly DemoRule[]): string {
  const { from, to } = AGES[group];
  const limits = limitsOf(rules);
  const ranges = rules.filter(rule => band(rule).from < to && band(rule).to > from);
  return ranges
    .map(rule => {
      if (ranges.length === 1) return limits(rule);
      if (rule.ageTo && band(rule).to < to) return `Under ${ageText(rule.ageTo)}: ${limits(rule)}`;
      return `${rule.ageFrom ? `From ${ageText(rule.ageFrom)}` : 'All'}: ${limits(rule)}`;
    })
    .join('\n');
}

/** The returned function formats all ranges with the same number of decimals, such as "3.5 - 5.0". */
function limitsOf(rules: readonly DemoRule[]): (rule: DemoRule) => string {
  const written = rules.flatMap(({ low, high }) => [low, high]).map(limit => String(limit ?? ''));
  const decimals = Math.max(0, ...written.map(limit => limit.split('.')[1]?.length ?? 0));
  return ({ low, high }) => {
    if (low === null) return high === null ? '' : `≤ ${high.toFixed(decimals)}`;
    return high === null ? `≥ ${low.toFixed(decimals)}` : `${low.toFixed(decimals)} - ${high.toFixed(decimals)}`;
  };
}
