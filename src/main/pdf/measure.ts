// Measures texts for the page layout, with the fonts that are embedded in the PDF.
import {
  type LetterheadFont,
  type LetterheadMeasure,
  letterheadFace,
  letterheadMalayalamFace,
  type PageFont,
  type TextMeasure,
} from '@orvane/templates';
import { lineWidth, type TextFonts } from './font-runs.ts';
import { type FontFiles, type FontKey, type FontSet, type MalayalamFont, openFonts } from './fonts.ts';

/** The Malayalam font for each page font. Malayalam has no italic. */
export const MALAYALAM_FONT: Readonly<Record<PageFont, MalayalamFont>> = {
  regular: 'malayalam-regular',
  bold: 'malayalam-bold',
  italic: 'malayalam-regular',
};

/**
 * Italic text takes its Malayalam and its signs from regular fonts, because only bold has variants
 * of its own here.
 */
export const pageFontsByScript = (font: PageFont): TextFonts => ({
  latin: font,
  malayalam: MALAYALAM_FONT[font],
  sign: font === 'bold' ? 'sign-bold' : 'sign-regular',
});

/**
 * The signs depend only on whether the font is bold, while both faces are chosen from the whole
 * letterhead font.
 */
export const letterheadTextFonts = (font: LetterheadFont): TextFonts => ({
  latin: letterheadFace(font),
  malayalam: letterheadMalayalamFace(font),
  sign: font.bold ? 'sign-bold' : 'sign-regular',
});

/** The line height of a font, in ems. */
function lineHeightOf(key: FontKey, fonts: FontSet): number {
  const { ascent, descent, lineGap, unitsPerEm } = fonts.get(key);
  // `descent` is negative for a font that reaches below the baseline, so subtracting it adds to
  // the height. An ascent of 800, a descent of -200, no gap and 1000 units per em give 1.
  return (ascent - descent + lineGap) / unitsPerEm;
}

export function pdfMeasure(files: FontFiles): TextMeasure {
  const fonts = openFonts(files);
  // The taller of the two fonts counts, so a line keeps the same height whether or not it contains
  // Malayalam. The sign fonts don't affect it.
  const lineHeight = (font: PageFont): number => Math.max(lineHeightOf(font, fonts), lineHeightOf(MALAYALAM_FONT[font], fonts));
  // Worked out once for each page font, so a later `lineHeight` call only multiplies by the size.
  const lineHeights = { regular: lineHeight('regular'), bold: lineHeight('bold'), italic: lineHeight('italic') };
  return {
    textWidth: (text, font, size) => lineWidth(text, pageFontsByScript(font), size, fonts),
    lineHeight: (font, size) => lineHeights[font] * size,
  };
}

export function pdfLetterheadMeasure(files: FontFiles): LetterheadMeasure {
  const fonts = openFonts(files);
  return {
    textWidth: (text, font, size) => lineWidth(text, letterheadTextFonts(font), size, fonts),
  };
}
