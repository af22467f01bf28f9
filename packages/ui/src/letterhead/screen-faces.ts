// Chooses the fonts for a letterhead's text on screen. Malayalam text and other text get different fonts, as in the PDF.
import {
  LETTERHEAD_FACES,
  type LetterheadFace,
  type LetterheadFont,
  type LetterheadMeasure,
  letterheadFace,
  letterheadMalayalamFace,
  scriptRuns,
  splitByFont,
} from '@orvane/templates';
import { canGeneralFontPrint, replaceUnprintable } from './printable.ts';

export type FaceKey = LetterheadFace | ReturnType<typeof letterheadMalayalamFace> | 'sign-regular' | 'sign-bold';

export const ALL_FACES: readonly FaceKey[] = [
  ...LETTERHEAD_FACES,
  'malayalam-regular',
  'malayalam-bold',
  'sign-regular',
  'sign-bold',
];

interface ScreenFace {
  family: string;
  weight: 400 | 700;
  style: 'normal' | 'italic';
}

const FAMILIES = {
  sans: 'Orvane Letterhead Sans',
  serif: 'Orvane Letterhead Serif',
  mono: 'Orvane Letterhead Mono',
  malayalam: 'Orvane Letterhead Malayalam',
  sign: 'Orvane Letterhead Signs',
} as const;

const faces = (name: keyof typeof FAMILIES) => {
  const face = (weight: 400 | 700, style: 'normal' | 'italic'): ScreenFace => ({ family: FAMILIES[name], weight, style });
  return { regular: face(400, 'normal'), bold: face(700, 'normal'), italic: face(400, 'italic'), both: face(700, 'italic') };
};
const [sans, serif, mono] = [faces('sans'), faces('serif'), faces('mono')];
const [malayalam, sign] = [faces('malayalam'), faces('sign')];

export const LETTERHEAD_FONT_FAMILY: Readonly<Record<FaceKey, ScreenFace>> = {
  'sans-regular': sans.regular,
  'sans-bold': sans.bold,
  'sans-italic': sans.italic,
  'sans-bold-italic': sans.both,
  'serif-regular': serif.regular,
  'serif-bold': serif.bold,
  'serif-italic': serif.italic,
  'serif-bold-italic': serif.both,
  'mono-regular': mono.regular,
  'mono-bold': mono.bold,
  'mono-italic': mono.italic,
  'mono-bold-italic': mono.both,
  'malayalam-regular': malayalam.regular,
  'malayalam-bold': malayalam.bold,
  'sign-regular': sign.regular,
  'sign-bold': sign.bold,
};

interface LetterheadRun {
  text: string;
  face: ScreenFace;
}

export function letterheadRuns(text: string, font: LetterheadFont): LetterheadRun[] {
  return scriptRuns(text)
    .flatMap(run => (run.malayalam ? { text: run.text, font: letterheadMalayalamFace(font) } : signRuns(run.text, font)))
    .map(run => ({ text: run.text, face: LETTERHEAD_FONT_FAMILY[run.font] }));
}

/**
 * Splits text into parts by font, in the same way as the PDF does. A character that is missing in the fonts is replaced by its
 * plain form (Unicode NFKC). If that is missing too, an empty box is drawn.
 */
function signRuns(text: string, font: LetterheadFont): { text: string; font: FaceKey }[] {
  const own = letterheadFace(font);
  if (canGeneralFontPrint(text)) return [{ text, font: own }];
  return splitByFont<FaceKey>(text, grapheme => {
    const shown = [grapheme, grapheme.normalize('NFKC')].find(canGeneralFontPrint);
    if (shown !== undefined) return { text: shown, font: own };
    return { text: replaceUnprintable(grapheme), font: font.bold ? 'sign-bold' : 'sign-regular' };
  });
}

/** The font in the format that a canvas expects. */
export const cssFontOf = ({ family, weight, style }: ScreenFace, size: number): string =>
  `${style} ${weight} ${size}px '${family}'`;

export const cssFont = (key: FaceKey, size: number): string => cssFontOf(LETTERHEAD_FONT_FAMILY[key], size);

/** Measures Malayalam text and other text separately, because the PDF applies no kerning between them. */
export function letterheadMeasureFrom(widthOf: (text: string, font: string) => number): LetterheadMeasure {
  return {
    textWidth: (text, font, size) =>
      letterheadRuns(text, font).reduce((width, run) => width + widthOf(run.text, cssFontOf(run.face, size)), 0),
  };
}

/**
 * Texts are measured at this font size, in pixels, and the measured width is then scaled. At a small size, texts would seem too
 * narrow, because the browser rounds font sizes to 1/64 pixel.
 */
const MEASURED_SIZE = 100;
const MOST_WIDTHS = 20_000;

export function canvasLetterheadMeasure(): LetterheadMeasure {
  let context: CanvasRenderingContext2D | undefined;
  let current = '';
  function widthOf(text: string, font: string): number {
    context ??= newContext();
    if (font !== current) {
      context.font = font;
      current = font;
    }
    return context.measureText(text).width;
  }
  const measure = letterheadMeasureFrom(widthOf);

  /**
   * Known text widths, by font and text. While the user drags an element, each movement lays out the whole page again, but most
   * texts stay the same.
   */
  const widths = new Map<string, number>();
  return {
    textWidth(text, font, size) {
      const key = `${letterheadFace(font)} ${text}`;
      let width = widths.get(key);
      if (width === undefined) {
        // Each typed letter adds another text, so the cache is emptied when it is full.
        if (widths.size === MOST_WIDTHS) widths.clear();
        width = measure.textWidth(text, font, MEASURED_SIZE);
        widths.set(key, width);
      }
      return (width * size) / MEASURED_SIZE;
    },
  };
}

function newContext(): CanvasRenderingContext2D {
  const context = document.createElement('canvas').getContext('2d');
  if (!context) throw new Error('This screen cannot measure text: it has no 2D canvas.');
  return context;
}
