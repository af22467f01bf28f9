/*
 * Checks `drawsSame` with a table of value pairs and the expected answer for each. `row` builds
 * new objects and elements on every call, so two of its rows can match only by content.
 */
import { createElement } from 'react';
import { expect, test } from 'vitest';
import { drawsSame } from './draws-same.ts';

/**
 * `actions` is left out entirely if there is no `onSelect`, because even a key with the value
 * undefined makes two rows differ.
 */
const row = (codes: readonly string[], title = 'Asha', onSelect?: () => void) => ({
  id: 'a',
  title,
  detail: createElement('span', { title: codes.join(' ') }, codes, createElement('b', null, 1)),
  ...(onSelect && { actions: [{ label: 'Close', onSelect }] }),
});
/**
 * Both rows of a pair must share this one function, since functions are compared by identity.
 */
const close = () => {};

test.each([
  ['the same row after a reload', row(['CBC', 'ESR']), row(['CBC', 'ESR']), true],
  ['another name', row(['CBC']), row(['CBC'], 'Usha'), false],
  ['another text inside an element', row(['CBC']), row(['ESR']), false],
  ['an additional property', row(['CBC']), { ...row(['CBC']), muted: undefined }, false],
  ['an array and an object with the same content', { 0: 'a' }, ['a'], false],
  // biome-ignore lint/correctness/useJsxKeyInIterable: These elements are compared, not drawn.
  ['another kind of element', createElement('b'), createElement('i'), false],
  ['a button with the same function', row([], '', close), row([], '', close), true],
  ['a button with another function', row([], '', close), row([], '', () => {}), false],
  ['two dates, which have no properties to compare', new Date(1), new Date(2), false],
])('whether two values look the same: %s', (_, one, other, same) => {
  expect(drawsSame(one, other)).toBe(same);
});
