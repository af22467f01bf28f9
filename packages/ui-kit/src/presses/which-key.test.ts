import { expect, test } from 'vitest';
import { letterOf, physicalKeyOf } from './which-key.ts';

test.each([
  ['an English layout', 'P', 'KeyP', 'p'],
  ['a French one, by what is on the key', 'a', 'KeyQ', 'a'],
  ['a Malayalam one', 'ജ', 'KeyP', 'p'],
  ['its vowel signs', 'േ', 'KeyS', 's'],
  ['a Cyrillic one', 'н', 'KeyY', 'y'],
  ['an Arabic one, with two letters on a key', 'لا', 'KeyB', 'b'],
  ['a Turkish one, whose letter is Latin too', 'ğ', 'KeyW', null],
  ['a sign where others have a letter', ',', 'KeyW', null],
  ['a letter where others have a sign', 'ട', 'Quote', null],
  ['a named key', 'Process', 'KeyP', null],
  ['a digit', '1', 'Digit1', null],
])('the letter of %s', (_, key, code, letter) => {
  expect(letterOf({ key, code })).toBe(letter);
});

test.each([
  ['м', 'KeyV', 'KeyV'],
  ['l', '', 'KeyL'],
  ['F5', '', 'F5'],
  ['1', '', '1'],
])('the place of %s, told as “%s”', (key, code, place) => {
  expect(physicalKeyOf({ key, code })).toBe(place);
});
