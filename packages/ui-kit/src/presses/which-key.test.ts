/*
 * Checks how a key event is turned into a Latin letter and into a physical key, across layouts and
 * for events that lack a code.
 */
import { expect, test } from 'vitest';
import { letterOf, physicalKeyOf } from './which-key.ts';

test.each([
  ['English layout', 'P', 'KeyP', 'p'],
  ['French layout, where A is on the Q key', 'a', 'KeyQ', 'a'],
  ['Malayalam layout', 'ജ', 'KeyP', 'p'],
  ['Malayalam vowel sign', 'േ', 'KeyS', 's'],
  ['Cyrillic layout', 'н', 'KeyY', 'y'],
  ['Arabic layout, with two letters on one key', 'لا', 'KeyB', 'b'],
  ['Turkish letter, which is Latin but not English', 'ğ', 'KeyW', null],
  ['punctuation on a letter key', ',', 'KeyW', null],
  ['a letter on a punctuation key', 'ട', 'Quote', null],
  ['a key with a name', 'Process', 'KeyP', null],
  ['a digit', '1', 'Digit1', null],
])('the letter of a key: %s', (_, key, code, letter) => {
  expect(letterOf({ key, code })).toBe(letter);
});

// A reported code wins over the character, so м on KeyV stays KeyV. Without one, l becomes KeyL,
// while F5 and 1 are returned unchanged.
test.each([
  ['м', 'KeyV', 'KeyV'],
  ['l', '', 'KeyL'],
  ['F5', '', 'F5'],
  ['1', '', '1'],
])('the physical key of “%s”, reported as “%s”', (key, code, place) => {
  expect(physicalKeyOf({ key, code })).toBe(place);
});
