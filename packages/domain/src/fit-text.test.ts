import { expect, it } from 'vitest';
import { fitText } from './fit-text.ts';

it.each([
  ['abcde', 5, 'abcde'],
  ['abcdef', 5, 'abcd…'],
  ['abc😀ef', 5, 'abc…'],
  ['ab😀def', 5, 'ab😀…'],
  ['abc😀', 5, 'abc😀'],
])('fits %j into %i units as %j', (text, max, fitted) => {
  expect(fitText(text, max)).toBe(fitted);
});
