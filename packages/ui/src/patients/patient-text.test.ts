/*
 * Pins the wording of patient texts as pairs of input and expected output, without rendering
 * anything. The tables cover dates of birth and the top search's short form; the other tests cover
 * search input, the search box's placeholder and the one-line description.
 */
import { expect, test } from 'vitest';
import { placeholderText, whoText } from '../frame/search/top-search-words.ts';
import { birthText, patientLine, shortAge } from './patient-text.ts';
import { searchText } from './search-text.ts';

// Month 13 has no short name at index 12, so the number itself is shown.
test.each([
  [{ year: 1984, month: null, day: null }, '1984'],
  [{ year: 2026, month: 3, day: null }, 'Mar 2026'],
  [{ year: 2026, month: 10, day: 31 }, '31 Oct 2026'],
  [{ year: 2026, month: 13, day: 1 }, '1 13 2026'],
])('the date of birth %o is shown as "%s"', (birth, text) => {
  expect(birthText(birth)).toBe(text);
});

test.each([
  [{ sex: 'female', age: { value: 34, unit: 'years' } }, 'F 34'],
  [{ sex: 'male', age: { value: 8, unit: 'months' } }, 'M 8 months'],
  [{ sex: 'other', age: { value: 1, unit: 'days' } }, 'O 1 day'],
] as const)('the top search shows %o as "%s"', (patient, text) => {
  expect(whoText(patient)).toBe(text);
});

// The invisible direction signs go first, or the digits wouldn't be recognized as a phone number.
// "K 2" keeps its space because of its letter, while a lone hyphen leaves nothing to search.
test('a phone number is searched by its digits only, a name as typed', () => {
  expect([' 98470 12-345 ', '\u206898470 12345\u2069', 'K 2', ' - ', ''].map(searchText)).toEqual([
    '9847012345',
    '9847012345',
    'K 2',
    '',
    '',
  ]);
});

test('the search box names only what the user may search for', () => {
  expect([placeholderText(true, true), placeholderText(false, true), placeholderText(false, false)]).toEqual([
    'Ctrl+K  Search patients, invoices or screens',
    'Ctrl+K  Search invoices or screens',
    'Ctrl+K  Search screens',
  ]);
});

test('a patient is described in one line, and an age is shortened to "4 y"', () => {
  const meera = { name: 'Meera', sex: 'female', age: { value: 1, unit: 'years' } } as const;
  expect(patientLine({ ...meera, phone: '98470' })).toBe('Meera · 1 year female · 98470');
  expect(patientLine({ ...meera, phone: null })).toBe('Meera · 1 year female');
  expect((['years', 'months', 'days'] as const).map(unit => shortAge({ value: 4, unit }))).toEqual(['4 y', '4 m', '4 d']);
});
