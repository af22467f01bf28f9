import { createElement } from 'react';
import { expect, test } from 'vitest';
import { drawsSame } from './draws-same.ts';

const row = (codes: readonly string[], title = 'Asha', onSelect?: () => void) => ({
  id: 'a',
  title,
  detail: createElement('span', { title: codes.join(' ') }, codes, createElement('b', null, 1)),
  ...(onSelect && { actions: [{ label: 'Close', onSelect }] }),
});
const close = () => {};

test.each([
  ['a row read again', row(['CBC', 'ESR']), row(['CBC', 'ESR']), true],
  ['another name', row(['CBC']), row(['CBC'], 'Usha'), false],
  ['other words deep inside', row(['CBC']), row(['ESR']), false],
  ['one more part', row(['CBC']), { ...row(['CBC']), muted: undefined }, false],
  ['a list in place of a record', { 0: 'a' }, ['a'], false],
  // biome-ignore lint/correctness/useJsxKeyInIterable: These elements are compared, not drawn.
  ['another kind of element', createElement('b'), createElement('i'), false],
  ['the same step', row([], '', close), row([], '', close), true],
  ['a step that does something else', row([], '', close), row([], '', () => {}), false],
  ['moments, which no key tells apart', new Date(1), new Date(2), false],
])('%s', (_, one, other, same) => {
  expect(drawsSame(one, other)).toBe(same);
});
