// The fonts of letterhead texts. The PDF and the letterhead editor share them, so that texts wrap alike in both.
import { wrapBy } from '../text/index.ts';

export interface LetterheadFont {
  family: 'sans' | 'serif' | 'mono';
  bold: boolean;
  italic: boolean;
}

export type LetterheadStyle = 'regular' | 'bold' | 'italic' | 'bold-italic';
export type LetterheadFace = `${LetterheadFont['family']}-${LetterheadStyle}`;

export const LETTERHEAD_FACES: readonly LetterheadFace[] = (['sans', 'serif', 'mono'] as const).flatMap(family =>
  (['regular', 'bold', 'italic', 'bold-italic'] as const).map(style => `${family}-${style}` as const),
);

/** The height of a font family's ascender as a share of the font size. It is the same for all four styles of a family. */
export const LETTERHEAD_ASCENT = { sans: 1, serif: 1.036, mono: 1.025 } as const;

const LINE_HEIGHT = 1.3;

export function letterheadFace({ family, bold, italic }: LetterheadFont): LetterheadFace {
  if (bold) return italic ? `${family}-bold-italic` : `${family}-bold`;
  return italic ? `${family}-italic` : `${family}-regular`;
}

/** Malayalam text has a single font family, whichever family the text around it uses. It can be bold, but not italic. */
export function letterheadMalayalamFace({ bold }: LetterheadFont): 'malayalam-bold' | 'malayalam-regular' {
  return bold ? 'malayalam-bold' : 'malayalam-regular';
}

export function letterheadLineHeight(size: number): number {
  return LINE_HEIGHT * size;
}

/** The distance from a line's top to its baseline. Malayalam text in the line has the same baseline as the other text. */
export function letterheadBaseline({ family }: LetterheadFont, size: number): number {
  return LETTERHEAD_ASCENT[family] * size;
}

export interface LetterheadMeasure {
  /** The width in points of a text on one line. Malayalam letters are measured in their own font. */
  textWidth(text: string, font: LetterheadFont, size: number): number;
}

export function wrapLetterheadText(
  text: string,
  width: number,
  font: LetterheadFont,
  size: number,
  measure: LetterheadMeasure,
): string[] {
  return wrapBy(text, width, piece => measure.textWidth(piece, font, size));
}
