import type { AgeEdge, NoteCondition } from '@orvane/contracts';
import { describe, expect, test } from 'vitest';
import { noteApplies, numericValue } from './notes.ts';
import { ageInDays, agesText, findOverlap, matchRule, type ReferenceRule } from './reference-rules.ts';

const years = (value: number): AgeEdge => ({ value, unit: 'years' });
const rule = (id: string, given: Partial<ReferenceRule> = {}): ReferenceRule => ({
  id,
  sex: null,
  ageFrom: null,
  ageTo: null,
  low: 4,
  high: 11,
  verified: true,
  ...given,
});

describe('notes', () => {
  test('only a plain decimal counts as a numeric result', () => {
    expect([' 5.2 ', '-3', '007'].map(numericValue)).toEqual([5.2, -3, 7]);
    for (const text of ['+3', '.5', '5.', '1,200', '4e2', '<5', 'Positive', '', '٣']) expect(numericValue(text)).toBeNull();
  });

  test.each<[NoteCondition, string[], string[]]>([
    [{ op: '>', value: 7 }, ['7.1'], ['7', 'high']],
    [{ op: '>=', value: 7 }, ['7', '7.0'], ['6.9']],
    [{ op: '<', value: 0 }, ['-0.1'], ['0', '']],
    [{ op: '<=', value: 0 }, ['0'], ['0.1', '<0']],
    [{ op: 'between', low: 10, high: 20 }, ['10', '20'], ['9.9', '20.1']],
  ])('the condition %j triggers its note only for results that meet it', (condition, sets, leaves) => {
    for (const entered of sets) expect(noteApplies(condition, entered)).toBe(true);
    for (const entered of leaves) expect(noteApplies(condition, entered)).toBe(false);
  });
});

describe('marks', () => {
  const man = (age: number) => ({ sex: 'male' as const, ageDays: ageInDays({ value: age, unit: 'years' }) });

  test.each([
    ['4', 'normal'],
    ['11', 'normal'],
    ['3.99', 'low'],
    ['11.01', 'high'],
  ])('the result %s is marked %s', (entered, status) => {
    expect(matchRule([rule('a')], man(30), entered)).toEqual({ status, ruleId: 'a' });
  });

  test('a limit of 0 is applied, and a missing limit is not', () => {
    expect(matchRule([rule('a', { low: 0, high: null })], man(30), '-1').status).toBe('low');
    expect(matchRule([rule('a', { low: null, high: 0 })], man(30), '1').status).toBe('high');
    expect(matchRule([rule('a', { low: null, high: null })], man(30), '-1000').status).toBe('normal');
  });

  const children = [
    rule('anyone', { ageTo: years(18) }),
    rule('boys', { sex: 'male', ageFrom: years(12), ageTo: years(18) }),
    rule('more boys', { sex: 'male', ageFrom: years(10), ageTo: years(18) }),
  ];
  test.each([
    ['male', 14, 'boys'],
    ['male', 12, 'boys'],
    ['male', 11, 'more boys'],
    ['male', 9, 'anyone'],
    ['female', 14, 'anyone'],
    ['other', 14, 'anyone'],
    ['female', 18, undefined],
  ] as const)('a %s of %i years is judged by the rule "%s"', (sex, age, ruleId) => {
    const match = matchRule(children, { ...man(age), sex }, '5');
    expect(match).toEqual(ruleId ? { status: 'normal', ruleId } : { status: 'no-check' });
  });

  test('unverified rules and rules with a condition mark no result, and results in words get no mark', () => {
    const silent = [rule('a', { verified: false }), rule('b', { condition: 'fasting' }), rule('c', { condition: ' ' })];
    expect(matchRule(silent, man(30), '99')).toEqual({ status: 'no-check' });
    expect(matchRule([rule('a', { condition: '' })], man(30), '99').status).toBe('high');
    expect(matchRule([rule('a')], man(30), '<5')).toEqual({ status: 'no-check' });
  });

  test('a month is longer than 30 days', () => {
    const upTo = (value: number, unit: 'days' | 'months') => rule('a', { ageTo: { value, unit } });
    const days29 = { sex: 'female' as const, ageDays: 29 };
    const month = { sex: 'female' as const, ageDays: ageInDays({ value: 1, unit: 'months' }) };
    expect(matchRule([upTo(1, 'months')], days29, '5').status).toBe('normal');
    expect(matchRule([upTo(1, 'months')], month, '5').status).toBe('no-check');
    expect(matchRule([upTo(30, 'days')], month, '5').status).toBe('no-check');
    expect(ageInDays({ value: 12, unit: 'months' })).toBe(ageInDays({ value: 1, unit: 'years' }));
  });
});

test.each<[AgeEdge, AgeEdge, string]>([
  [null, null, 'at every age'],
  [years(1), years(2), 'from 1 year to 2 years'],
  [null, { value: 1, unit: 'months' }, 'from birth to 1 month'],
  [{ value: 0, unit: 'days' }, { value: 1, unit: 'days' }, 'from 0 days to 1 day'],
  [years(70), null, 'from 70 years on'],
])('%j to %j is "%s"', (from, to, text) => {
  expect(agesText(from, to)).toBe(text);
});

test.each<[string, Partial<ReferenceRule>, Partial<ReferenceRule>, boolean]>([
  ['a rule for boys and a rule for everyone', { sex: 'male', ageTo: years(12) }, { ageFrom: years(10), ageTo: years(20) }, true],
  ['a rule for boys and a rule for girls', { sex: 'male', ageTo: years(12) }, { sex: 'female', ageTo: years(12) }, false],
  ['age bands that only touch', { ageTo: years(12) }, { ageFrom: years(12) }, false],
  ['age bands that only touch, the older first', { ageFrom: years(12) }, { ageTo: years(12) }, false],
  ['an unverified rule', { verified: false }, {}, false],
  ['a rule with a condition', {}, { condition: 'pregnant' }, false],
])('overlap of %s', (_, a, b, overlap) => {
  expect(findOverlap([rule('a', a), rule('b', b)])).toEqual(overlap ? ['a', 'b'] : null);
});
