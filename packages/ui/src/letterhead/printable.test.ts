/*
 * Checks the handwritten ranges behind `canGeneralFontPrint` against the glyphs in the font
 * itself, so that neither can change unnoticed.
 */
import { expect, test } from 'vitest';
import { FONTS, openFonts } from '../../../../src/main/pdf/fonts.ts';
import { canGeneralFontPrint } from './printable.ts';

test('exactly the characters that the general font contains count as printable', () => {
  const font = openFonts(FONTS).get('sign-regular');
  const wrong: string[] = [];
  for (let code = 0x20; code <= 0xffff; code++) {
    const character = String.fromCodePoint(code);
    // Ignorable characters are skipped because the pattern accepts them even without a glyph.
    const isDrawn = !/\p{Default_Ignorable_Code_Point}|\p{Cs}/u.test(character);
    if (isDrawn && canGeneralFontPrint(character) !== font.hasGlyphForCodePoint(code)) wrong.push(code.toString(16));
  }
  expect(wrong).toEqual([]);
});
