/*
 * Pins down what the entry model makes of typed text: the problem message, the mark and notes, and
 * the list of results to save. The cases build entries with `result`, index them by code and pass
 * them with a patient to `evaluate`; saving adds `entryResults`, which needs that evaluation and
 * the parameters in report order. The patient matters as much as the text, since marks depend on
 * whether the record is held.
 */
import { expect, it, test } from 'vitest';
import { BLOOD_COUNT, copiedTest, parameter, result, rule, URINE } from '../../../page/made-up-bench.ts';
import {
  blank,
  type EntryPatient,
  entryResults,
  evaluate,
  mapResultsByCode,
  nextMark,
  reportOrder,
  valueProblem,
} from './entry-model.ts';

const WOMAN: EntryPatient = { sex: 'female', ageDays: 12_000, held: true };

const [SUGAR] = URINE.parameters.filter(({ code }) => code === 'SUGAR');
/**
 * Only HB gets an entry, so the other parameters of the blood count are evaluated as blank.
 */
const evaluated = (value: string, patient = WOMAN, change = {}) =>
  evaluate(BLOOD_COUNT, mapResultsByCode([result('HB', value, change)]), patient).get('HB');

test.each([
  ['12..5', '12..5 is not a number. Type digits with a decimal point, such as 13.2, or a limit such as <0.1.'],
  [' 13,2 ', '13,2 is not a number. Type digits with a decimal point, such as 13.2, or a limit such as <0.1.'],
  ['<0.1', null],
  ['-3', null],
  [' ', null],
])('a number typed as "%s" has the problem "%s"', (text, problem) => {
  expect(valueProblem(parameter('HB', 'Haemoglobin'), text)).toBe(problem);
});

// The length is checked before the content. 502 digits would be a number, yet the message is about
// length, and 500 is the last length that passes.
test.each([
  ['text', 500, null],
  ['text', 501, 'This is 1 character too long for a value, so its end can’t be saved. Put the rest into the remark.'],
  ['number', 502, 'This is 2 characters too long for a value, so nothing of it is saved. Put the rest into the remark.'],
] as const)('a %s of %i characters has the problem "%s"', (resultType, length, problem) => {
  expect(valueProblem(parameter('SMEAR', 'Peripheral smear', { resultType }), '1'.repeat(length))).toBe(problem);
});

it('a text that is none of the choices is refused with a list of them, even if only a blank is added', () => {
  // Unlike the message for numbers, this one keeps the text untrimmed, so the leading blank stays
  // visible.
  expect(SUGAR && valueProblem(SUGAR, ' Nil')).toBe(' Nil is not one of its choices: Nil, Trace, Present (+), Present (++).');
});

// `toMatchObject` compares only the listed fields. Without a held record no reference rule
// applies, so 2.3 has no mark unless one was set by hand.
test.each([
  ['in range', '13.2', WOMAN, {}, { mark: 'normal', implausible: false }],
  ['above her own range, inside his', '16', WOMAN, {}, { mark: 'high' }],
  ['far below the range', '2.3', WOMAN, {}, { mark: 'low', implausible: true }],
  ['marked by hand', '16', WOMAN, { markOverride: 'normal' }, { mark: 'normal' }],
  ['of a patient not on this computer', '2.3', { ...WOMAN, held: false }, {}, { mark: null, implausible: false }],
  [
    'of a patient not on this computer, marked by hand',
    '2.3',
    { ...WOMAN, held: false },
    { markOverride: 'low' },
    { mark: 'low' },
  ],
] as const)('a value %s gets the right mark', (_, value, patient, change, expected) => {
  expect(evaluated(value, patient, change)).toMatchObject(expected);
});

it('shows printed notes and typing mistakes even if the patient is not on this computer yet', () => {
  const stranger = { ...WOMAN, held: false };
  expect(evaluated('6.9', stranger)?.notes).toEqual(['Severe anaemia: the treating doctor should be told at once.']);
  expect(evaluated('6..9', stranger)?.problem).toContain('6..9 is not a number');
});

it('saves typed and calculated values in report order, and leaves out empty ones', () => {
  // The reversed parameters make the test fail if `reportOrder` stops sorting.
  const parameters = reportOrder({ parameters: [...BLOOD_COUNT.parameters].reverse() });
  const saved = (...entries: ReturnType<typeof result>[]) => {
    const values = mapResultsByCode(entries);
    return entryResults({ parameters, entries: values, evaluated: evaluate(BLOOD_COUNT, values, WOMAN) });
  };
  // MCV is worked out as 80 from 40 and 5 (40 / 5 × 10), while the empty HB is dropped.
  const typed = [result('PCV', '40'), result('RBC', '5'), result('HB', '')];
  expect(saved(...typed)).toEqual([result('RBC', '5'), result('PCV', '40'), result('MCV', '80')]);
  const byHand = [result('HB', '', { markOverride: 'low' }), result('MCV', '', { calculatedOverride: true })];
  expect(saved(...byHand)).toEqual(byHand);
});

it('leaves a calculated value empty if its formula can’t be read, so that the user can type a value', () => {
  // The unreadable formula is treated as no formula, and B always has a value, so A isn't empty
  // for lack of input.
  const broken = copiedTest('X', 'X', [
    parameter('A', 'A', { resultType: 'calculated', formula: 'B ** 2', rules: [rule(1, 5)] }),
    parameter('B', 'B'),
  ]);
  const values = (...entries: ReturnType<typeof result>[]) =>
    evaluate(broken, mapResultsByCode([result('B', '2'), ...entries]), WOMAN);
  expect(values().get('A')).toMatchObject({ value: '', readOnly: true, problem: null });
  expect(values(result('A', '4', { calculatedOverride: true })).get('A')).toMatchObject({ value: '4', mark: 'normal' });
});

it('steps through the marks that a user may set by hand', () => {
  const round = [null, 'high', 'low', 'normal', 'abnormal'] as const;
  // "Abnormal" has no successor, so it gives null just as "normal" does.
  expect(round.map(nextMark)).toEqual(['high', 'low', 'normal', null, null]);
  expect(blank('HB')).toEqual(result('HB', ''));
});
