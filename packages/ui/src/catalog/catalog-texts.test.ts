/*
 * Checks how the catalog reads prices, turnaround times and parameter codes. In both tables null
 * stands for a blank input and undefined for one that is refused. Accepted values are also turned
 * back into text and read again, so the reading and the writing functions must agree.
 */
import { expect, it } from 'vitest';
import { parameterProblems } from './content-problems.ts';
import { paiseOf, rupeesOf } from './price-text.ts';
import { turnaroundOf, turnaroundParts, turnaroundText } from './turnaround.ts';

// The rows 0.29 and 4.35 guard against rounding errors: in floating point, 4.35 * 100 is slightly
// less than 435.
it.each([
  ['420', 42_000],
  [' 420.5 ', 42_050],
  ['0.29', 29],
  ['4.35', 435],
  ['0', 0],
  ['999999999.99', 99_999_999_999],
  [' ', null],
  ['420.', undefined],
  ['.5', undefined],
  ['420.505', undefined],
  ['4,200', undefined],
  ['₹420', undefined],
  ['-1', undefined],
])('reads the price "%s" as %s paise', (text, paise) => {
  expect(paiseOf(text)).toBe(paise);
  if (typeof paise === 'number') expect(paiseOf(rupeesOf(paise))).toBe(paise);
});

// 720 hours is still accepted, while one minute more is refused. Minutes must stay below 60, even
// without hours.
it.each([
  ['2', '30', 150, '2 h 30 min'],
  ['2', '', 120, '2 h'],
  ['', '30', 30, '30 min'],
  ['0', '0', 0, '0 min'],
  ['25', '', 1500, '25 h'],
  ['720', '', 43_200, '720 h'],
  ['', ' ', null, ''],
  ['720', '1', undefined, null],
  ['', '75', undefined, null],
  ['0', '60', undefined, null],
  ['2h', '', undefined, null],
])('reads "%s" hours and "%s" minutes as %s', (hours, minutes, target, words) => {
  expect(turnaroundOf({ hours, minutes })).toBe(target);
  if (target === undefined) return;
  expect(turnaroundText(target)).toBe(words);
  expect(turnaroundOf(turnaroundParts(target))).toBe(target);
});

it('finds parameter codes that are invalid or used twice, and parameters without a name', () => {
  const named = (code: string, name = 'Haemoglobin') => ({ code, name });
  const found = (...parameters: { code: string; name: string }[]) =>
    parameterProblems(parameters).map(({ path, problem }) => `${path} ${problem}`);
  expect(found(named('HB'), named('HB'), named('HCT', ' '))).toEqual([
    'param:HB.code DUPLICATE_CODE',
    'param:HCT.name NAME_REQUIRED',
  ]);
  expect(found(named(''), named(''), named('1A'))).toEqual([
    'param:.code INVALID_CODE',
    'param:.code INVALID_CODE',
    'param:1A.code INVALID_CODE',
  ]);
});
