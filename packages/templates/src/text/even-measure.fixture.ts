import type { TextMeasure } from './measure.ts';

/** Every character is half its size wide; lines are as high as in the real fonts, whose heights never add up evenly. */
export const evenMeasure: TextMeasure = {
  textWidth: (text, _font, size) => (Array.from(text).length * size) / 2,
  lineHeight: (_font, size) => 1.303 * size,
};
