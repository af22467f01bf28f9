import type { AgeEdge } from '@orvane/contracts';
import * as fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { matchRule, type ReferenceRule } from './reference-rules.ts';
import { CHECKED, type CoveringRule, fromDays, ruleCoverage, toDays } from './rule-coverage.ts';
import { ruleIdentityChanged, sameRules } from './rule-identity.ts';

const years = (value: number): AgeEdge => ({ value, unit: 'years' });
const days = (value: number): AgeEdge => ({ value, unit: 'days' });
const month: AgeEdge = { value: 1, unit: 'months' };
const rule = (id: string, sex: CoveringRule['sex'], ageFrom: AgeEdge, ageTo: AgeEdge): CoveringRule => ({
  id,
  sex,
  ageFrom,
  ageTo,
});

describe('gaps', () => {
  test.each([
    ['no rules', [], []],
    ['children only', [rule('a', null, null, years(18))], [{ sexes: ['male', 'female'], from: years(18), to: null }]],
    [
      'boys, then everyone',
      [rule('a', 'male', null, years(12)), rule('b', null, years(12), null)],
      [{ sexes: ['female'], from: null, to: years(12) }],
    ],
    [
      'boys, then women, the youngest gap first',
      [rule('a', 'male', null, years(12)), rule('b', 'female', years(12), null)],
      [
        { sexes: ['female'], from: null, to: years(12) },
        { sexes: ['male'], from: years(12), to: null },
      ],
    ],
    [
      '30 days, then a month',
      [rule('a', null, days(0), days(30)), rule('b', null, month, null)],
      [{ sexes: ['male', 'female'], from: days(30), to: month }],
    ],
    [
      'a band that ends before it begins',
      [rule('a', null, years(9), years(3)), rule('b', null, null, years(5))],
      [{ sexes: ['male', 'female'], from: years(5), to: null }],
    ],
    ['rules for others alone', [rule('a', 'other', null, null)], [{ sexes: ['male', 'female'], from: null, to: null }]],
    ['a condition', [{ ...rule('a', null, null, years(3)), condition: 'fasting' }], []],
  ])('finds the ages without a rule: %s', (_, rules, gaps) => {
    expect(ruleCoverage(rules).gaps).toEqual(gaps);
  });

  test('an age lies in a gap exactly when no rule would mark its results', async () => {
    const edge = fc.option(fc.record({ value: fc.nat(40), unit: fc.constantFrom('days', 'months', 'years') }));
    const rules = fc.array(
      fc.record({
        id: fc.uuid(),
        sex: fc.constantFrom(null, 'male', 'female'),
        ageFrom: edge,
        ageTo: edge,
        low: fc.constant(null),
        high: fc.constant(null),
        verified: fc.constant(true),
      }),
      { minLength: 1, maxLength: 6 },
    );
    await fc.assert(
      fc.property(rules, fc.constantFrom(...CHECKED), fc.nat(15_000), (given: ReferenceRule[], sex, ageDays) => {
        const inGap = ruleCoverage(given).gaps.some(
          gap => gap.sexes.includes(sex) && fromDays(gap.from) <= ageDays && ageDays < toDays(gap.to),
        );
        expect(matchRule(given, { sex, ageDays }, '1').status).toBe(inGap ? 'no-check' : 'normal');
      }),
    );
  });
});

describe('overlaps', () => {
  test.each([
    [
      'everyone',
      rule('a', null, null, years(12)),
      rule('b', null, years(10), years(20)),
      { sex: null, from: years(10), to: years(12) },
    ],
    [
      'an age within another',
      rule('a', null, null, null),
      rule('b', null, years(10), years(20)),
      { sex: null, from: years(10), to: years(20) },
    ],
    ['men among everyone', rule('a', null, null, null), rule('b', 'male', null, null), { sex: 'male', from: null, to: null }],
    [
      'one edge in two units',
      rule('a', null, null, years(1)),
      rule('b', null, null, { value: 12, unit: 'months' }),
      { sex: null, from: null, to: years(1) },
    ],
  ])('finds the ages that two rules share: %s', (_, a, b, part) => {
    expect(ruleCoverage([a, b]).overlaps).toEqual([{ ruleIds: ['a', 'b'], ...part }]);
  });

  test('rules for different sexes, or for bands that only touch, do not overlap', () => {
    expect(ruleCoverage([rule('a', 'male', null, null), rule('b', 'female', null, null)]).overlaps).toEqual([]);
    expect(ruleCoverage([rule('a', null, null, years(9)), rule('b', null, years(9), null)]).overlaps).toEqual([]);
  });
});

describe('the same rule', () => {
  const range = { sex: null, ageFrom: null, ageTo: years(1), low: 4, high: 11 };

  test.each([
    [{ condition: '' }, false],
    [{ condition: null }, false],
    [{ condition: ' ' }, true],
    [{ ageTo: { value: 12, unit: 'months' as const } }, true],
    [{ ageFrom: days(0) }, true],
    [{ low: 0 }, true],
    [{ high: null }, true],
    [{ sex: 'male' as const }, true],
  ])('a rule changed by %j counts as another rule: %s', (change, changed) => {
    expect(ruleIdentityChanged(range, { ...range, ...change })).toBe(changed);
  });

  test('two lists are the same if they hold the same rules equally often, in any order', () => {
    const [a, b, c] = [range, { ...range, low: 5 }, { ...range, low: 6 }];
    expect(sameRules([a, b, c], [c, a, b])).toBe(true);
    expect(sameRules([a], [{ ...a }])).toBe(true);
    expect(sameRules([a, a], [a, b])).toBe(false);
    expect(sameRules([a, b], [a, a])).toBe(false);
    expect(sameRules([a], [a, a])).toBe(false);
  });
});
