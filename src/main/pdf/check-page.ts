// A test page that shows whether PDFs can be created on this computer. It uses every font, Latin and Malayalam text, and a
// picture.
import { type LaidOutPage, LETTERHEAD_FACES, type LetterheadFace, type LetterheadFont, text } from '@orvane/templates';

const MALAYALAM_WORD = 'മലയാളം';

/** A text with Latin and Malayalam letters. Measuring it loads both font files of a letterhead font. */
export const LETTERHEAD_CHECK_TEXT = `Lab No 42 ${MALAYALAM_WORD}`;

/** A PNG picture with one pixel. */
export const CHECK_PNG: Uint8Array = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

/** Splits the name of a font, such as "sans-bold", into its family and style. */
export function fontOf(face: LetterheadFace): LetterheadFont {
  const family = face.startsWith('sans') ? 'sans' : face.startsWith('serif') ? 'serif' : 'mono';
  return { family, bold: face.includes('bold'), italic: face.includes('italic') };
}

const pageText = `Made up check 438 H ${MALAYALAM_WORD}`;

export const CHECK_PAGE: LaidOutPage = {
  letterhead: LETTERHEAD_FACES.map((face, index) => ({
    kind: 'text',
    x: 320,
    y: 36 + 14 * index,
    width: 240,
    text: LETTERHEAD_CHECK_TEXT,
    font: fontOf(face),
    size: 9,
    align: 'left',
    colour: '#000000',
  })),
  boxes: [
    text(36, 36, 300, pageText, 'regular', 9),
    text(36, 50, 300, pageText, 'bold', 9),
    text(36, 64, 300, pageText, 'italic', 9),
    { kind: 'image', x: 36, y: 80, width: 10, height: 10, assetId: 'check' },
  ],
};
