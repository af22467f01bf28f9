// The faces that letterhead text is set in. The PDF and the designer's screen embed the same font files and put every
// line's baseline by the table here, so a text breaks and sits alike on both.
import { wrapBy } from '../text/index.ts';

export interface LetterheadFont {
  family: 'sans' | 'serif' | 'mono';
  bold: boolean;
  italic: boolean;
}

export type LetterheadStyle = 'regular' | 'bold' | 'italic' | 'bold-italic';
export type LetterheadFace = `${LetterheadFont['family']}-${LetterheadStyle}`;

/** In the order in which every list of faces names them. */
export const LETTERHEAD_FACES: readonly LetterheadFace[] = (['sans', 'serif', 'mono'] as const).flatMap(family =>
  (['regular', 'bold', 'italic', 'bold-italic'] as const).map(style => `${family}-${style}` as const),
);

/** The ascender of a family's font files as a share of the em; its four styles agree. */
export const LETTERHEAD_ASCENT = { sans: 1, serif: 1.036, mono: 1.025 } as const;

const LINE_HEIGHT = 1.3;

export function letterheadFace({ family, bold, italic }: LetterheadFont): LetterheadFace {
  if (bold) return italic ? `${family}-bold-italic` : `${family}-bold`;
  return italic ? `${family}-italic` : `${family}-regular`;
}

/** Malayalam has one upright face in two weights, whatever the family around it. */
export function letterheadMalayalamFace({ bold }: LetterheadFont): 'malayalam-bold' | 'malayalam-regular' {
  return bold ? 'malayalam-bold' : 'malayalam-regular';
}

export function letterheadLineHeight(size: number): number {
  return LINE_HEIGHT * size;
}

/** How far a line's baseline lies below its top; Malayalam runs stand on the same one. */
export function letterheadBaseline({ family }: LetterheadFont, size: number): number {
  return LETTERHEAD_ASCENT[family] * size;
}

export interface LetterheadMeasure {
  /** The width in points of a text set on one line, each script run in its own face. */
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
