import { expect, test } from 'vitest';
import { createEmptyPlaces, entryKey, keepCorrectedLinesInPlace } from './kept-places.ts';

const DAY = '2026-11-08';

/** Arranges a day's entries several times in a row, and returns the order after each time. Voided entries are in brackets. */
function drawn(corrected: [string, string][], ...draws: string[]): string[] {
  const places = createEmptyPlaces();
  for (const [id, oldId] of corrected) places.corrected.set(id, oldId);
  return draws.map(draw => {
    const lines = draw.split(' ');
    const keyOf = (line: string) => entryKey(DAY, line.replace(/\W/g, ''));
    // Called twice, because a table may be drawn again without any change.
    keepCorrectedLinesInPlace(places, DAY, lines, keyOf, line => line.startsWith('('));
    return keepCorrectedLinesInPlace(places, DAY, lines, keyOf, line => line.startsWith('(')).join(' ');
  });
}

test.each<[string, [string, string][], string[], string]>([
  ['voided before the days were opened', [], ['c b a (x)'], 'c b a (x)'],
  ['voided here', [], ['d c b a (x)', 'd b a (c) (x)', 'e d a (c) (b) (x)'], 'e d (c) (b) a (x)'],
  ['voided as the last one', [], ['b a', 'b (a)', 'c b (a)'], 'c b (a)'],
  ['corrected, unsent', [['n', 'b']], ['c b a', 'n c b a'], 'c n a b'],
  ['corrected, sent', [['n', 'b']], ['c b a', 'n c b a', 'n c a (b)'], 'c n a (b)'],
  [
    'corrected twice, then voided',
    [
      ['n', 'b'],
      ['m', 'n'],
    ],
    ['c b a', 'n c b a', 'm n c b a', 'c a (b) (n) (m)'],
    'c (m) a (b) (n)',
  ],
  ['sent in another order', [], ['b c a', 'b a (c)', 'c b a'], 'c b a'],
])('the lines of a day keep their order after a line was %s', (_, corrected, draws, last) => {
  expect(drawn(corrected, ...draws).at(-1)).toBe(last);
});
