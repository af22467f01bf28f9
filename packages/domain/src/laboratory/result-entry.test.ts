/*
 * Checks the path from a typed result to its evaluation: whether the text is allowed, how
 * calculated values follow from other values, and which mark, notes and typing-error warning come
 * out. Small builders make parameters, rules and entries with neutral defaults, so that each case
 * states just the fields it is about. The `value` and `judge` helpers run the whole of
 * `evaluateEntry` and pick one parameter from its map. The last cases cover the patient's sex and
 * age, on which the choice of a reference rule depends.
 */
import type { Mark, ResultEntry } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import type { RulesPatient } from '../catalog/reference-rules.ts';
import { billedPatient, checkValueText, type EnteredParameter, evaluateEntry, rulesPatient } from './result-entry.ts';
import { isFlaggedMark, isImplausible } from './result-marks.ts';

const adult: RulesPatient = { sex: 'female', ageDays: 10_000 };

/**
 * Sex and ages are null so that the rule fits the adult above. Cases that need a rule for other
 * patients override `sex`.
 */
const rule = (low: number | null, high: number | null): EnteredParameter['rules'][number] => ({
  id: `${low} to ${high}`,
  sex: null,
  ageFrom: null,
  ageTo: null,
  low,
  high,
  verified: true,
});

const parameter = (code: string, fields: Partial<EnteredParameter> = {}): EnteredParameter => ({
  code,
  name: code,
  resultType: 'number',
  options: [],
  formula: null,
  decimals: null,
  rules: [],
  conditionalNotes: [],
  ...fields,
});
/**
 * `fields` is spread last, so a case can still replace the type or the formula.
 */
const calculated = (code: string, formula: string | null, fields: Partial<EnteredParameter> = {}) =>
  parameter(code, { resultType: 'calculated', formula, ...fields });

const entry = (code: string, value: string, fields: Partial<ResultEntry> = {}): ResultEntry => ({
  code,
  value,
  calculatedOverride: false,
  markOverride: null,
  ...fields,
});

describe('a typed value', () => {
  // All four types get the same options. The number 12 isn't among them and is still accepted,
  // which shows that the list matters for choices alone.
  const choice = { name: 'HIV', resultType: 'choice', options: ['Positive', 'Negative'] } as const;
  const types = {
    number: { ...choice, resultType: 'number' },
    calculated: { ...choice, resultType: 'calculated' },
    choice,
    text: { ...choice, resultType: 'text' },
  } as const;

  it.each<[keyof typeof types, string[]]>([
    ['number', ['12', '-3.5', '<0.1', '>1000', ' 7 ', '  ', '']],
    ['calculated', ['12', '  ']],
    ['choice', ['Positive', '  ']],
    ['text', ['Straw, clear', '']],
  ])('is accepted for a %s: %j', (type, values) => {
    // There is no `expect` here: a refused value throws, and that fails the test.
    for (const value of values) checkValueText({ ...types[type], options: [...choice.options] }, value);
  });

  // Numbers are trimmed before the check, so " 7 " passes above, but an option must match exactly,
  // so " Positive" is refused. "5\n6" fails because trimming leaves the inner line break and the
  // pattern must match the whole text.
  it.each<[keyof typeof types, string, string[]]>([
    ['number', 'NOT_A_NUMBER', ['1,200', '4e2', '.5', '5.', '+5', '< 5', '5\n6']],
    ['calculated', 'NOT_A_NUMBER', ['high']],
    ['choice', 'NOT_AN_OPTION', [' Positive', 'positive', 'P']],
  ])('is refused for a %s with %s: %j', (type, code, values) => {
    for (const value of values) {
      const check = () => checkValueText({ ...types[type], options: [...choice.options] }, value);
      // The second argument of `expect` names the value in the failure message, since one case
      // loops over several.
      expect(check, value).toThrow(expect.objectContaining({ code }));
    }
  });
});

describe('a calculated value', () => {
  const value = (entries: ResultEntry[], ...parameters: EnteredParameter[]) =>
    evaluateEntry({ parameters }, entries, adult).get('X')?.value;
  const [a, b] = [parameter('A'), parameter('B')];

  // With A = 12, A / 7 is 1.714…, shown as 1.71, or as 2 without decimals. The tiny result is 3e-7
  // and the huge one 1e+24 when JavaScript turns them into text, so both must go through the
  // formatter that writes no exponent. GONE has a typed value in these cases, but no parameter,
  // and so counts as missing.
  it.each<[string, string, Partial<EnteredParameter>, string | undefined]>([
    ['is rounded to 2 places when none are set', 'A / 7', {}, '1.71'],
    ['is rounded to 0 places', 'A / 7', { decimals: 0 }, '2'],
    ['has no needless zeros', 'A / 8', { decimals: 3 }, '1.5'],
    ['is written in plain digits when tiny', 'A / 40000000', { decimals: 10 }, '0.0000003'],
    ['is written in plain digits when huge', 'A / 12 * 1000000000000 * 1000000000000', {}, '1000000000000000000000000'],
    ['is empty when an input is missing', 'A * B', {}, ''],
    ['is empty when the test has no such parameter', 'A * GONE', {}, ''],
    ['is empty when it divides by zero', 'A / (A - A)', {}, ''],
  ])('%s', (_, formula, fields, text) => {
    expect(value([entry('A', '12'), entry('GONE', '1')], a, b, calculated('X', formula, fields))).toBe(text);
  });

  it('is empty without a formula, or when its formula depends on itself', () => {
    expect(value([], calculated('X', null))).toBe('');
    // X asks for Y, which asks for X again. X already counts as empty by then, so both end up
    // empty instead of calling each other forever.
    expect(value([], calculated('X', 'Y + 1'), calculated('Y', 'X + 1'))).toBe('');
  });

  it('is calculated from the other values as shown: rounded, typed over, or not a number', () => {
    // Y is 10 / 3, shown as 3, so Y * 3 gives 9 and not 10. X stands before its inputs in the
    // parameter list, which works because values are calculated when first asked for.
    const third = calculated('Y', 'A / 3', { decimals: 0 });
    expect(value([entry('A', '10')], calculated('X', 'Y * 3'), a, third)).toBe('9');
    expect(value([entry('A', '10'), entry('Y', '4', { calculatedOverride: true })], calculated('X', 'Y * 3'), a, third)).toBe(
      '12',
    );
    // "<10" is a valid entry but has no exact number to calculate with.
    expect(value([entry('A', '<10')], calculated('X', 'A * 3'), a)).toBe('');
  });

  it('is calculated again and ignores the stored value, unless a user typed over it', () => {
    expect(value([entry('A', '10'), entry('X', '99')], a, calculated('X', 'A'))).toBe('10');
    expect(value([entry('A', '10'), entry('X', '99', { calculatedOverride: true })], a, calculated('X', 'A'))).toBe('99');
  });

  it('is refused when its stored formula is invalid', () => {
    // The error leaves `evaluateEntry` as a whole, so one broken formula means no results for the
    // other parameters either.
    expect(() => value([], calculated('X', 'A +'))).toThrow(expect.objectContaining({ code: 'INVALID_FORMULA' }));
  });
});

describe('the mark of a value', () => {
  const judge = (given: EnteredParameter, value: string, markOverride: Mark | null = null) =>
    evaluateEntry({ parameters: [given] }, [entry(given.code, value, { markOverride })], adult).get(given.code);
  // Leaves `normalOptions` out entirely when none are given. An empty list is still passed on, so
  // the cases below cover both a missing and an empty list.
  const choice = (normalOptions?: string[]) =>
    parameter('HIV', { resultType: 'choice', options: ['Positive', 'Negative'], ...(normalOptions && { normalOptions }) });

  // A text parameter with rules is marked like a number, because the type matters just for
  // choices. "<5" gets no check although 5 lies within 4 to 11, since the true value is unknown.
  it.each<[EnteredParameter, string, Mark]>([
    [parameter('HB', { rules: [rule(4, 11)] }), '11.01', 'high'],
    [parameter('HB', { rules: [rule(4, 11)] }), '<5', 'no-check'],
    [parameter('PH', { resultType: 'text', rules: [rule(4, 11)] }), '3', 'low'],
    [parameter('PH', { resultType: 'text' }), '3', 'no-check'],
    [choice(['Negative']), 'Negative', 'normal'],
    [choice(['Negative']), 'Positive', 'abnormal'],
    [choice(['Negative']), ' ', 'no-check'],
    [choice([]), 'Positive', 'no-check'],
    [choice(), 'Positive', 'no-check'],
  ])('for the parameter %j and the value %j is %s', (given, value, mark) => {
    expect(judge(given, value)).toMatchObject({ mark, suggestedMark: mark });
  });

  it('is the one set by hand, and the suggested mark is kept beside it', () => {
    const given = parameter('HB', { rules: [rule(4, 11)] });
    // 60 is above 5 × 11 = 55. The warning about a typing error depends on the value alone, so a
    // mark set by hand doesn't remove it.
    expect(judge(given, '60', 'normal')).toMatchObject({ mark: 'normal', suggestedMark: 'high', implausible: true });
  });

  it('is flagged when the value is off, but not when no rule applied', () => {
    const marks: (Mark | null)[] = ['high', 'normal', 'low', 'no-check', 'abnormal', null];
    expect(marks.filter(isFlaggedMark)).toEqual(['high', 'low', 'abnormal']);
  });

  it('is returned with the notes that the value triggers, in their order', () => {
    const notes: EnteredParameter['conditionalNotes'] = [
      { condition: { op: '>', value: 10 }, text: 'Repeat' },
      { condition: { op: '<', value: 5 }, text: 'Low' },
      { condition: { op: 'between', low: 10, high: 20 }, text: 'Call the doctor' },
    ];
    // 20 is above 10 and is also the upper end of 10 to 20, which counts as inside. Both notes are
    // returned, not just the first match.
    expect(judge(parameter('K', { conditionalNotes: notes }), '20')?.notes).toEqual(['Repeat', 'Call the doctor']);
  });
});

describe('a value far outside the range', () => {
  // Exactly five times the high limit, or a fifth of the low one, is still plausible: 50 for a
  // limit of 10, and 0.4 for a limit of 2. The limits 0.011 and 1.1 check that rounding errors
  // don't tip this balance. A low limit of 0 is never used, as a fifth of it would be 0 too.
  it.each([
    [null, 10, '50', false],
    [null, 10, '50.5', true],
    [null, 0.011, '0.055', false],
    [null, 0, '0.1', true],
    [2, null, '0.4', false],
    [2, null, '0.39', true],
    [1.1, null, '0.22', false],
    [0, 10, '-5', false],
    [0.4, 10, '<0.01', false],
    // The base excess of a newborn is normally below zero.
    [-10, -2, '-6', false],
    [-10, -2, '-1', false],
  ])('with the limits %s and %s, %s is implausible: %s', (low, high, value, implausible) => {
    expect(isImplausible([rule(low, high)], adult, value)).toBe(implausible);
  });

  it('is judged only by the rule that fits the patient', () => {
    const forMen = { ...rule(1, 2), sex: 'male' as const };
    expect(isImplausible([forMen], adult, '100')).toBe(false);
    // The rule for men stands first and would make 100 implausible, being above 5 × 2. The rule
    // that fits allows up to 150.
    expect(isImplausible([forMen, rule(1, 30)], adult, '100')).toBe(false);
  });
});

it('judges results by the sex and age saved at invoicing, or by the current ones if none were saved', () => {
  const now = { sex: 'male', age: { value: 3, unit: 'years' } } as const;
  const copy = { sex: 'female', age: { value: 2, unit: 'months' } } as const;
  // Two months are 2 × 30.4375 days and three years 3 × 365.25, so the ages needn't be whole days.
  expect(rulesPatient(billedPatient(copy, now))).toEqual({ sex: 'female', ageDays: 60.875 });
  expect(rulesPatient(billedPatient(undefined, now))).toEqual({ sex: 'male', ageDays: 1095.75 });
});
