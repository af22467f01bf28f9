/*
 * Checks the path of a lab rule from typed text to saved rule, and from there to coverage reports
 * and copies in other tests. Typed rows go through `check`, which returns messages, an overlap
 * flag and the rules to save. Finished rules go to the coverage and copy functions, whose exact
 * wording is compared, so a changed sentence fails here too.
 */
import type { CatalogParameter, LabRule } from '@orvane/contracts';
import { planRuleCopy } from '@orvane/domain';
import { expect, it } from 'vitest';
import { catalogTest, FSH, parameter, rule, suggestion } from '../../../page/made-up-catalog.ts';
import { activeRules, copyParameters, copyRuleKeepingCondition, stepText } from './copy-plan.ts';
import { activeCoverage, coverageLines, savedRulesText } from './coverage.ts';
import { blankRow, check, numberOf, type RuleRow, rowOf, withoutTemporaryIds } from './rule-rows.ts';

// Empty text gives null, which means no limit, while unreadable text gives undefined, which means
// a typing error. Callers have to keep the two apart.
it.each([
  ['18', 18],
  [' 7 ', 7],
  ['4.5', 4.5],
  ['-1', -1],
  ['', null],
  ['4.', undefined],
  ['.5', undefined],
  ['1e3', undefined],
  ['+2', undefined],
  ['1,200', undefined],
])('reads "%s" in a rule as %s', (text, number) => expect(numberOf(text)).toBe(number));

/**
 * Starts with valid limits, 4 to 11, and applies `change` last, so a case fails only for what it
 * changes.
 */
const row = (change: Partial<RuleRow>): RuleRow => ({ ...blankRow(), low: '4', high: '11', ...change });
/**
 * Turns the problems into an object keyed by the row's place, counted from 1.
 */
const problemsIn = (...rows: RuleRow[]) => Object.fromEntries(check(rows, false).problems);

// Equal ends make an empty age range, so 1 year to 12 months is refused. 30 days to 1 month
// passes, so a month must count as longer than 30 days.
it.each<[string, Partial<RuleRow>, string | undefined]>([
  ['a comma in a limit', { high: '7,5' }, 'Type numbers only, such as 18 or 4.5.'],
  ['a half year', { from: '2.5' }, 'Ages are whole numbers, such as 18.'],
  ['an age below birth', { from: '-2' }, 'Ages are whole numbers, such as 18.'],
  ['1 year to 12 months', { from: '1', to: '12', toUnit: 'months' }, 'The age to must be above the age from.'],
  ['30 days to 1 month', { from: '30', fromUnit: 'days', to: '1', toUnit: 'months' }, undefined],
  ['limits the wrong way round', { low: '17', high: '13' }, 'The low limit is above the high limit.'],
  ['no limit', { low: '', high: ' ' }, 'Enter a low limit, a high limit or both.'],
  ['a high limit alone', { low: '' }, undefined],
  ['a low limit below zero', { low: '-1' }, undefined],
])('checks a rule with %s', (_, change, problem) => expect(problemsIn(row(change))[1]).toBe(problem));

it('reports two rules for the same patients only after every single rule is valid', () => {
  const overlap = 'Covers the same sex and age as another rule.';
  // Both rows cover the same patients, yet only the typing error in row 2 comes back.
  expect(problemsIn(row({}), row({ low: 'x' }))).toEqual({ 2: 'Type numbers only, such as 18 or 4.5.' });
  // Row 4 is identical to row 3 but gets no message: only the first clashing pair, 1 and 3, is
  // marked.
  expect(problemsIn(row({ sex: 'female' }), row({ sex: 'male' }), row({}), row({}))).toEqual({ 1: overlap, 3: overlap });
});

it('keeps the condition of a rule while conditions are turned off, and ignores that rule when looking for overlaps', () => {
  // The added row covers women, just like the saved rule for women after menopause. Only the
  // condition keeps the two from overlapping.
  const rows = [...(FSH.content.parameters[0]?.rules ?? []).map(rowOf), row({ sex: 'female' })];
  const { rules, overlaps } = check(rows, false);
  expect(overlaps).toBe(false);
  expect(withoutTemporaryIds(rules, rows).map(({ id, condition }) => [id !== '', condition])).toEqual([
    [true, undefined],
    [true, 'after menopause'],
    [false, undefined],
  ]);
  // With conditions turned on, a blank condition is saved as null, and the two rules for women now
  // overlap.
  const cleared = rows.map(one => ({ ...one, condition: ' ' }));
  expect(check(cleared, true)).toMatchObject({ overlaps: true, rules: [{}, { condition: null }, {}] });
});

const linesOf = (...rules: LabRule[]) =>
  coverageLines(activeCoverage({ rules }), rules).map(({ kind, words }) => `${kind}: ${words}`);
const adults = { ageFrom: { value: 18, unit: 'years' } } as const;

// Suggestions don't count as active: the one for males leaves the gap open, and a test with
// suggestions alone gets no lines.
it('reports patients who fit no active rule, and patients who fit two', () => {
  expect(linesOf(rule(1, { sex: 'female' }), suggestion(2, { sex: 'male' }))).toEqual([
    'Gap: Males at every age match no rule: their results print without H or L.',
  ]);
  expect(linesOf(rule(1), rule(2, { sex: 'male', ...adults, low: 13, high: 17 }))).toEqual([
    'Overlap: “any sex: 4 to 11” and “male, 18 years to no limit: 13 to 17” both cover males from 18 years on.',
  ]);
  expect(linesOf(suggestion(1))).toEqual([]);
});

// The empty `id` marks each copy as a new rule. `toEqual` ignores undefined properties, so the
// first copy may carry an undefined condition.
it('copies the condition of a rule together with its limits', () => {
  expect(activeRules(FSH, 'FSH').map(copyRuleKeepingCondition)).toEqual([
    { id: '', sex: 'male', ageFrom: null, ageTo: null, low: 1.5, high: 12.4 },
    { id: '', sex: 'female', ageFrom: null, ageTo: null, low: 25.8, high: 134.8, condition: 'after menopause' },
  ]);
});

// The boolean is `replace`. It lets a copy overwrite existing rules, suggestions included, but
// never gets past a differing unit. Units match regardless of case and outer spaces, as ` G/DL`
// shows.
it.each<[string, Partial<CatalogParameter>, Partial<CatalogParameter> | null, boolean, string]>([
  ['into an empty parameter', {}, { unit: ' G/DL' }, false, 'Copied: 1 rule'],
  ['over suggestions', {}, { rules: [suggestion(1), suggestion(2)] }, true, 'Copied: 1 rule, replacing its 2 rules'],
  ['onto suggestions', {}, { rules: [suggestion(1)] }, false, 'Kept: it has rules of its own'],
  ['into another unit', {}, { unit: 'g/L' }, true, 'Skipped: the unit differs (g/dL here, g/L there)'],
  ['into no unit', {}, { unit: '' }, true, 'Skipped: the unit differs (g/dL here, none there)'],
  ['of suggestions only', { rules: [suggestion(1)] }, {}, false, 'Skipped: no active rules here'],
  ['into a hidden parameter', {}, { hidden: true }, false, 'Skipped: Other has no HB'],
])('describes copying rules %s', (_, from, to, replace, words) => {
  const source = catalogTest(1, 'A', 'This', [parameter('HB', 'Haemoglobin', { rules: [rule(9)], ...from })]);
  const target = catalogTest(2, 'B', 'Other', to ? [parameter('HB', 'Haemoglobin', to)] : []);
  const [step] = planRuleCopy(copyParameters(source), copyParameters(target), { replace });
  expect(step && stepText(step, source, target)).toBe(words);
});

it('says which normal ranges reports print after rules were saved', () => {
  const parameters = [
    parameter('FBS', 'Fasting', { referenceText: '70 - 99' }),
    parameter('PP', 'After food'),
    parameter('RBS', ''),
  ];
  const words = savedRulesText(catalogTest(1, 'GLU', 'Glucose', parameters), ['FBS', 'PP']);
  // RBS wasn't among the saved codes, so the text must end after PP.
  expect(words).toMatch(/ Reference text on reports: FBS “70 - 99”; PP none\.$/);
});
