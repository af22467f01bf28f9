/*
 * Runs entries through the Flag column's functions, and also checks trend arrows and the
 * completion of typed choices. Each entry first goes to `shownMark`, whose result `flagOf` needs
 * as `shown`, while `markWords` works from the entry alone. Letter and words therefore come from
 * separate paths, and each row checks both.
 */
import { expect, test } from 'vitest';
import { parameter } from '../../../page/made-up-bench.ts';
import type { EvaluatedEntry } from './entry-model.ts';
import { completion } from './use-value-typing.ts';
import { flagOf, markWords, shownMark, trendArrow } from './value-marks.ts';

const NUMBER = parameter('HB', 'Haemoglobin');
const TEXT = parameter('NOTE', 'Note', { resultType: 'text' });
/**
 * Without normal options a choice can't be judged, so its 'no-check' mark gives no words, whereas
 * a number with that mark reads "No check ran".
 */
const UNJUDGED = parameter('COLOUR', 'Colour', { resultType: 'choice', options: ['Amber'] });
const JUDGED = { ...UNJUDGED, normalOptions: ['Yellow'] };

/**
 * `change` is spread last, so a row names only what differs from a filled, unmarked value.
 */
const entry = (param: EvaluatedEntry['param'], change: Partial<EvaluatedEntry>): EvaluatedEntry => ({
  param,
  value: '7',
  readOnly: false,
  calculatedOverride: false,
  markOverride: null,
  mark: 'no-check',
  notes: [],
  implausible: false,
  problem: null,
  isEndMissing: false,
  ...change,
});

test.each<[string, EvaluatedEntry, string | undefined, string]>([
  ['a high number', entry(NUMBER, { mark: 'high' }), 'H', 'High'],
  ['a number far outside', entry(NUMBER, { mark: 'low', implausible: true }), 'C', 'Critical'],
  [
    'a number far outside, marked by hand',
    entry(NUMBER, { mark: 'low', markOverride: 'low', implausible: true }),
    'L',
    'Low (set by hand)',
  ],
  ['a high number set to normal', entry(NUMBER, { mark: 'normal', markOverride: 'normal' }), undefined, 'Normal (set by hand)'],
  ['a normal number', entry(NUMBER, { mark: 'normal' }), undefined, ''],
  ['a number that no rule covers', entry(NUMBER, {}), undefined, 'No check ran'],
  ['an empty number', entry(NUMBER, { value: ' ' }), undefined, ''],
  ['a text', entry(TEXT, {}), undefined, ''],
  ['a choice without normal answers', entry(UNJUDGED, {}), undefined, ''],
  ['a choice outside its normal answers', entry(JUDGED, { mark: 'abnormal' }), 'A', 'Abnormal'],
])('%s has the right letter and words in the Flag column', (_, evaluated, letter, words) => {
  // `flagOf` returns null for an unflagged mark, and `?.` turns that into the undefined in the
  // table.
  expect(flagOf({ ...evaluated, shown: shownMark(evaluated) })?.letter).toBe(letter);
  expect(markWords(evaluated)).toBe(words);
});

test('an arrow is shown only between two different numbers', () => {
  // Values compare as numbers, so '12.50' equals '12.5'. A blank isn't read as 0, and '<0.1' has
  // no single number to compare.
  const pairs = [
    ['13', '12.5'],
    ['12', '12.5'],
    ['12.50', '12.5'],
    ['<0.1', '3'],
    ['', '0'],
    ['Positive', 'Negative'],
  ] as const;
  expect(pairs.map(([typed, before]) => trendArrow(typed, before))).toEqual(['↑', '↓', '', '', '', '']);
});

// A whole match beats an earlier option that merely begins alike: 'a' takes 'A', not 'AB'. Exact
// case decides between 'K' and 'k'.
test.each([
  [['Positive', 'Pending', 'Negative'], { p: 'Positive', PE: 'Pending', positive: 'Positive', ps: undefined, '': undefined }],
  [['AB', 'A', 'O'], { a: 'A', A: 'A', ab: 'AB', o: 'O' }],
  [['++++', '+++', '++', '+'], { '+': '+', '++': '++' }],
  [['K', 'k'], { K: 'K', k: 'k' }],
])('of the choices %j, the typed one is taken, or else the first that begins like the typed text', (options, typed) => {
  expect(Object.fromEntries(Object.keys(typed).map(text => [text, completion(options, text)]))).toEqual(typed);
});
