/*
 * Tests how typed text is matched with a record's names: as a complete name, as a part of one, or
 * only inside words. The sorting tests then show how these matches rank whole records. The
 * examples include phone numbers in several spellings, invisible direction signs and Malayalam
 * letters with two encodings.
 */
import { expect, test } from 'vitest';
import { isOneOfNames, isOnlyInsideWords, isPartOfName, type Names, sortExactNamesFirst } from './named.ts';

/**
 * Invisible Unicode signs that isolate the writing direction of the text between them. Matching
 * must ignore them.
 */
const FSI = '\u2068';
const PDI = '\u2069';

// The number 91980 12345 has ten digits in all, so its 91 must not be dropped as a country code,
// or it would equal 98012345. Blank text is never a full name, even if a name is blank too.
test.each<[string, Names, boolean]>([
  [' hb ', ['HB', 'Haemoglobin'], true],
  ['haemoglobin', ['HB', 'Haemoglobin '], true],
  ['hb', ['HBA1C', 'Hb variants'], false],
  ['0484222', ['Anu', '0484 222'], true],
  ['0484 222', ['Anu', '0484 2221'], false],
  ['+91 98470-12345', ['Anu', '9847012345'], true],
  [`${FSI}+91 98470 12345${PDI}`, ['Anu', '98470 12345'], true],
  ['98470 12345', ['Anu', '+91 98470 12345'], true],
  ['0 98470 12345', ['Anu', '91 98470 12345'], true],
  ['91 98470 12345', ['Anu', '098470-12345'], true],
  ['91980 12345', ['Anu', '98012345'], false],
  ['anu', [`${FSI}Anu${PDI}`], true],
  ['അവൻ', ['അവന\u0D4D\u200D'], true],
  ['', ['', null, undefined], false],
  ['  ', [' '], false],
])('the typed text %j is a full name among %j: %s', (typed, names, is) => expect(isOneOfNames(typed, names)).toBe(is));

// The text must lie within a single name, so "meera rao" doesn't match the separate names Meera
// and Rao. Empty text matches even a null name, which is treated as empty.
test.each<[string, Names, boolean]>([
  ['NAIR', ['Meera Nair'], true],
  [' élo', ['ÉLODIE'], true],
  [`${FSI}nair${PDI}`, [null, 'Meera Nair'], true],
  ['അവൻ', ['ഡോ. അവന\u0D4D\u200D'], true],
  ['അവന\u0D4D\u200D', ['ഡോ. അവൻ'], true],
  ['meera  nair', ['Meera Nair'], true],
  ['meera rao', ['Meera', 'Rao'], false],
  ['', [null], true],
])('the typed text %j is part of a name among %j: %s', (typed, names, is) => expect(isPartOfName(typed, names)).toBe(is));

// One match at the start of a word is enough for false, even after a match inside a word, as in
// "Ammini Mini". A full stop isn't part of a word, so "anu" starts one in "K.P.Anu".
test.each<[string, Names, boolean]>([
  ['mini', ['Ammini Kuttanad'], true],
  ['anu pillai', ['Manu Pillai'], true],
  ['mini', ['Ammini', 'Mini Thomas'], false],
  ['mini', ['Ammini Mini'], false],
  ['anu', ['K.P.Anu'], false],
  ['നു', ['അനു'], true],
  ['അനു', ['ഡോ. അനു'], false],
  ['470', ['Anu', '98470 12345'], false],
  ['(', ['Albumin(urine)'], false],
  ['rao', ['Anu'], false],
  ['', ['Anu'], false],
])('the typed text %j is only inside words of %j: %s', (typed, names, is) => expect(isOnlyInsideWords(typed, names)).toBe(is));

test('records with the typed text as a full name come first, those with it as their code before others', () => {
  const rows = [
    ['HBA1C', 'Glycated'],
    ['CBC', 'Blood count', 'Hb'],
    ['HBV', 'Hepatitis B'],
    ['HB', 'Haemoglobin'],
    ['AHB', 'HB'],
  ];
  // CBC and AHB both have "hb" as a full name but not as their first text, so they keep their
  // given order behind HB.
  expect(sortExactNamesFirst(rows, 'hb', names => names).map(([code]) => code)).toEqual(['HB', 'CBC', 'AHB', 'HBA1C', 'HBV']);
  // No name is just "h", but each row has a word that starts with it, so all rows rank equally and
  // stay in place.
  expect(sortExactNamesFirst(rows, 'h', names => names)).toEqual(rows);
});

test('records that contain the typed text only inside a word come last', () => {
  // The last row doesn't contain "mini" at all, yet it must precede Ammini, because a row may have
  // been found by something other than its names.
  const rows = [['Ammini'], ['Mini Thomas'], ['Found by its department']];
  expect(sortExactNamesFirst(rows, 'mini', names => names).flat()).toEqual(['Mini Thomas', 'Found by its department', 'Ammini']);
});
