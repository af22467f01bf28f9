/*
 * Checks how typed texts become paise, which characters the boxes keep, and how a difference is
 * worded.
 */
import { expect, test } from 'vitest';
import { type CountBoxes, countedPaise, differenceText, digits, EMPTY_BOXES, keepAmountCharacters } from './counted-cash.ts';

// Each row changes only some of `EMPTY_BOXES`. With notes and coins, 3 × 500 + 2 × 20 + 7.50 makes
// ₹1,547.50, or 154,750 paise.
test.each<[string, Partial<CountBoxes>, number | null]>([
  ['nothing typed', {}, null],
  ['an empty drawer', { total: '0' }, 0],
  ['a typed total', { total: '1234.5' }, 123_450],
  ['a total that is no amount', { total: '1.234' }, null],
  ['a total with a decimal comma', { total: keepAmountCharacters('95,5') }, null],
  ['notes and coins', { quantities: { 500: '3', 20: '2', 10: '' }, coins: '7.50' }, 154_750],
  ['coins that are no amount', { quantities: { 100: '1' }, coins: '1.234' }, 10_000],
  ['no note of a kind', { quantities: { 500: '0' } }, 0],
])('the amount counted from the boxes, with %s', (_, boxes, paise) => {
  expect(countedPaise({ ...EMPTY_BOXES, ...boxes })).toBe(paise);
});

// Without its letter the first text has seven digits, and the seventh is cut off.
test('the boxes drop characters that don’t belong in them', () => {
  expect([digits('12a34567'), keepAmountCharacters('₹1,250.50 ')]).toEqual(['123456', '1,250.50']);
});

// The sign chooses the word, and the amount itself is shown without it.
test.each([
  [0, 'The count tallies.'],
  [-5000, 'Short by ₹50.'],
  [123_450, 'Over by ₹1,234.50.'],
])('a difference of %i paise reads "%s"', (paise, text) => {
  expect(differenceText(paise)).toBe(text);
});
