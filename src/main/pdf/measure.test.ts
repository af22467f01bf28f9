/*
 * Checks text widths and line heights against the PDF library, against equivalent spellings and
 * against known numbers. Page text and letterhead text have separate measures, both created from
 * the same font files.
 */
import { LETTERHEAD_FACES } from '@orvane/templates';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { fontOf } from './check-page.ts';
import { FONTS, fontedDocument } from './fonts.ts';
import { pdfLetterheadMeasure, pdfMeasure } from './measure.ts';

const measure = pdfMeasure(FONTS);
const width = (text: string) => measure.textWidth(text, 'regular', 9);

test('Latin text is measured exactly as wide as the PDF library draws it', async () => {
  const writer = fontedDocument(FONTS, { autoFirstPage: false }).fontSize(9);
  const letterhead = pdfLetterheadMeasure(FONTS);
  // The second kind of text is built from few characters, so kerning pairs, "fi" and "fl" are
  // frequent.
  const texts = fc.oneof(fc.string(), fc.string({ unit: fc.constantFrom(...'AVTfil., é') }));
  await fc.assert(
    fc.property(texts, fc.constantFrom(...LETTERHEAD_FACES), (text, face) => {
      expect(letterhead.textWidth(text, fontOf(face), 9)).toBeCloseTo(writer.font(face).widthOfString(text), 6);
    }),
    { numRuns: 3000 },
  );
});

test('a tab is measured as a space, and invisible characters have no width', () => {
  expect(width('a\tb')).toBe(width('a b'));
  expect(width('a\u200db\u00ad\ufeff')).toBeCloseTo(width('ab'));
});

test('an accent typed as a separate character stays on its letter', () => {
  // Both spellings become the same string before measuring, so the widths are exactly equal.
  expect(width('Rene\u0301')).toBe(width('René'));
  expect(width('s\u0301')).toBe(width('ś'));
});

test('lines are high enough for Latin and Malayalam', () => {
  // Both heights are 1.303 times the size: 9 × 1.303 = 11.727.
  expect(measure.lineHeight('regular', 9)).toBeCloseTo(11.727);
  expect(measure.lineHeight('bold', 14)).toBeCloseTo(18.242);
});

test('letterhead text is measured in its own font', () => {
  const { textWidth } = pdfLetterheadMeasure(FONTS);
  const mono = { family: 'mono', bold: false, italic: false } as const;
  // Each of the three letters is 0.6 em wide: 3 × 0.6 × 10 = 18.
  expect(textWidth('Lab', mono, 10)).toBeCloseTo(18);
  // Malayalam has only a regular and a bold font, so italic doesn't change its width.
  expect(textWidth('മലയാളം', { ...mono, italic: true }, 10)).toBe(textWidth('മലയാളം', mono, 10));
  expect(textWidth('മലയാളം', { ...mono, bold: true }, 10)).not.toBe(textWidth('മലയാളം', mono, 10));
});
