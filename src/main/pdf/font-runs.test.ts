/*
 * Checks with random and chosen words that `runWidth`, which adds up cached widths, agrees with
 * shaping the text directly in each non-Malayalam font.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { runWidth } from './font-runs.ts';
import { FONTS, openFonts } from './fonts.ts';

const fonts = openFonts(FONTS);
const latin = [...fonts].filter(([key]) => !key.startsWith('malayalam'));

it.each(latin)('measures plain text in %s as wide as the font shapes it', (key, font) => {
  // The chosen words contain ligatures and kerning pairs, so both ways of measuring are used.
  const word = fc.oneof(fc.string(), fc.constantFrom('office', 'Difficile', 'affinity', 'AVAST', 'To.', '1,11,111.10'));
  fc.assert(
    fc.property(fc.array(word), words => {
      const text = words.join(' ');
      // The PDF writer shapes each word with the space after it.
      const shaped = text.split(/(?<= )/).reduce((width, piece) => width + font.layout(piece).advanceWidth, 0);
      // With `unitsPerEm` as the size, the result is in font units, like `advanceWidth`.
      expect(runWidth({ text, font: key }, font.unitsPerEm, fonts)).toBeCloseTo(shaped, 6);
    }),
  );
});
