// The font files for documents. Measuring and drawing use the same files, so that each line fits into its place.
import { join } from 'node:path';
import { LETTERHEAD_FACES, type LetterheadFace, type PageFont } from '@orvane/templates';
import { type Font, openSync } from 'fontkit';
import PDFDocument from 'pdfkit';

export type MalayalamFont = 'malayalam-regular' | 'malayalam-bold';
export type SignFont = 'sign-regular' | 'sign-bold';
export type FontKey = PageFont | MalayalamFont | LetterheadFace | SignFont;

/** The paths of the font files. */
export interface FontFiles {
  regular: string;
  bold: string;
  italic: string;
  malayalam: string;
  malayalamBold: string;
  letterhead: Readonly<Record<LetterheadFace, string>>;
  /** Fonts for characters that the other fonts don't have, such as ≥, μ and ₹. */
  sign: string;
  signBold: string;
}

// The path is built by hand, because `require.resolve` throws if a package is missing. The application must start even without
// fonts.
const packages = join(import.meta.dirname, '../../../node_modules');

// These must not be WOFF2 files, because the PDF library embeds empty glyphs from them.
const latin = (family: string, style: string): string =>
  join(packages, `@fontsource/${family}/files/${family}-latin-${style}.woff`);
const malayalam = (weight: number): string => join(packages, `@fontsource/manjari/files/manjari-malayalam-${weight}-normal.woff`);
const sign = (style: string): string => join(packages, `@expo-google-fonts/ibm-plex-sans/${style}/IBMPlexSans_${style}.ttf`);

const regular = latin('hanken-grotesk', '400-normal');
const bold = latin('hanken-grotesk', '700-normal');
const italic = latin('hanken-grotesk', '400-italic');

export const FONTS: FontFiles = {
  regular,
  bold,
  italic,
  malayalam: malayalam(400),
  malayalamBold: malayalam(700),
  letterhead: {
    'sans-regular': regular,
    'sans-bold': bold,
    'sans-italic': italic,
    'sans-bold-italic': latin('hanken-grotesk', '700-italic'),
    'serif-regular': latin('source-serif-4', '400-normal'),
    'serif-bold': latin('source-serif-4', '700-normal'),
    'serif-italic': latin('source-serif-4', '400-italic'),
    'serif-bold-italic': latin('source-serif-4', '700-italic'),
    'mono-regular': latin('ibm-plex-mono', '400-normal'),
    'mono-bold': latin('ibm-plex-mono', '700-normal'),
    'mono-italic': latin('ibm-plex-mono', '400-italic'),
    'mono-bold-italic': latin('ibm-plex-mono', '700-italic'),
  },
  sign: sign('400Regular'),
  signBold: sign('700Bold'),
};

/** All fonts with their files, in the order in which they are registered in a document. */
function filesByKey(files: FontFiles): [FontKey, string][] {
  return [
    ['regular', files.regular],
    ['bold', files.bold],
    ['italic', files.italic],
    ['malayalam-regular', files.malayalam],
    ['malayalam-bold', files.malayalamBold],
    ...LETTERHEAD_FACES.map((face): [FontKey, string] => [face, files.letterhead[face]]),
    ['sign-regular', files.sign],
    ['sign-bold', files.signBold],
  ];
}

function openFont(file: string): Font {
  const font = openSync(file);
  if (!('layout' in font)) throw new Error('A font file holds several fonts');
  return font;
}

export class FontSet {
  readonly #fonts: ReadonlyMap<FontKey, Font>;

  constructor(files: FontFiles) {
    const byFile = new Map<string, Font>();
    this.#fonts = new Map(
      filesByKey(files).map(([key, file]) => {
        const font = byFile.get(file) ?? openFont(file);
        byFile.set(file, font);
        return [key, font];
      }),
    );
  }

  get(key: FontKey): Font {
    const font = this.#fonts.get(key);
    if (!font) throw new Error(`There is no font ${key}`);
    return font;
  }

  [Symbol.iterator](): Iterator<[FontKey, Font]> {
    return this.#fonts.entries();
  }
}

const open = new WeakMap<FontFiles, FontSet>();

/**
 * Reads the font files at the first call. Later calls return the same fonts. If reading fails, this throws, and the next call
 * tries again.
 */
export function openFonts(files: FontFiles): FontSet {
  const kept = open.get(files);
  if (kept) return kept;
  const fonts = new FontSet(files);
  open.set(files, fonts);
  return fonts;
}

/** Creates a PDF document with all fonts registered by their keys, and "regular" selected. */
export function fontedDocument(files: FontFiles, options: PDFKit.PDFDocumentOptions): PDFKit.PDFDocument {
  // An empty font name keeps the PDF library from loading a standard font.
  const doc = new PDFDocument({ ...options, font: '' });
  for (const [key, font] of openFonts(files)) doc.registerFont(key, font);
  return doc.font('regular');
}
