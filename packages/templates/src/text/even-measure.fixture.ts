import type { TextMeasure } from './measure.ts';

/**
 * A simple text measure for tests: every character is half as wide as its font size. Line heights are as in the real fonts, whose
 * sums have rounding errors.
 */
export const evenMeasure: TextMeasure = {
  textWidth: (text, _font, size) => (Array.from(text).length * size) / 2,
  lineHeight: (_font, size) => 1.303 * size,
};
