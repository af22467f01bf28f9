/*
 * Runs `sheetName` over the headings of one workbook in order and compares all resulting names.
 */
import { expect, it } from 'vitest';
import { sheetName } from './sheet-name.ts';

it.each<[string, (string | null)[], string[]]>([
  ['the same name in another case', ['Sales', 'sales'], ['Sales', 'sales (2)']],
  ['no name', [null, ' ', "'"], ['Sheet 1', 'Sheet 2', 'Sheet 3']],
  ['characters that sheet names can’t contain', ["'Q1: Jan/Feb'", "' '[a]\n*\u0001'"], ['Q1 Jan Feb', 'a']],
  [
    'a name that ends in an apostrophe once it is cut',
    ["Kerala Reference Laboratories' Kochi branch"],
    ['Kerala Reference Laboratories'],
  ],
  ['a cut through the middle of a character', [`${'a'.repeat(30)}𝒳`], ['a'.repeat(30)]],
  ['equal long names', ['b'.repeat(40), 'b'.repeat(40)], ['b'.repeat(31), `${'b'.repeat(27)} (2)`]],
  ['a number that is taken', ['a (3)', 'a', 'a'], ['a (3)', 'a', 'a (4)']],
  ['a name that looks like a missing one', ['Sheet 2', null], ['Sheet 2', 'Sheet (2)']],
])('creates valid sheet names for %s', (_, headings, names) => {
  // The headings of a case share this set, because `sheetName` adds its lower-case result to it.
  // For "a (3)", "a", "a", the third call starts at its position 3, finds "a (3)" taken and ends
  // at "a (4)".
  const taken = new Set<string>();
  expect(headings.map((heading, index) => sheetName(heading, index, taken))).toEqual(names);
});
