/*
 * Checks the text formatters and the names of saved files against fixed examples, mostly at the
 * edges: zero, negative, missing and overlong values.
 */
import { expect, it } from 'vitest';
import { exportFileName } from './file-name.ts';
import { formatBalance, formatDay, formatMonth, minutes, percentOf, shortDay } from './formats.ts';

// 999 of 10,000 is 9.99%, still below 10, so it keeps a decimal and rounds to 10.0%.
it.each([
  [0, 500, '0%'],
  [5, 0, '-'],
  [1, 3, '33%'],
  [-25, 200, '-12%'],
  [1, 200, '0.5%'],
  [1, 100_000, '0.1%'],
  [-3, 200, '-1.5%'],
  [999, 10_000, '10.0%'],
])('%i of %i is %s', (part, whole, text) => expect(percentOf(part, whole)).toBe(text));

it('writes days, months, balances and minutes', () => {
  expect([formatDay('2026-11-03'), formatMonth('2026-09'), shortDay('2026-11-03')]).toEqual(['03-Nov-2026', 'Sep 2026', '3 Nov']);
  expect([formatBalance(-150), formatBalance(0), formatBalance(12_34_567_89)]).toEqual(['1.50 Dr', '0.00 Cr', '12,34,567.89 Cr']);
  expect([minutes(null), minutes(0), minutes(59.6)]).toEqual(['-', '0 min', '60 min']);
});

// The Malayalam name stops at 80 letters, not 120, because 80 × 3 bytes reach the limit of 240.
it.each([
  ['Collection statement', { from: '2026-11-01', to: '2026-11-10' }, 'Collection statement 2026-11-01–2026-11-10.pdf'],
  ['Statement  R1/11: "മെയ്"', null, 'Statement R111 മെയ്.pdf'],
  ['../..', null, 'report.pdf'],
  ['a'.repeat(150), null, `${'a'.repeat(120)}.pdf`],
  ['മ'.repeat(150), null, `${'മ'.repeat(80)}.pdf`],
])('%j is saved under a safe name', (title, period, name) => expect(exportFileName(title, period, 'pdf')).toBe(name));
