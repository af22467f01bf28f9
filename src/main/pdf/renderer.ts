// Measures and draws documents. Fonts are loaded when first needed. So the application starts even if font files are missing, and
// only the creation of PDFs fails.
import { DomainError } from '@orvane/domain';
import { type LaidOutPage, LETTERHEAD_FACES, type LetterheadMeasure, type TextMeasure } from '@orvane/templates';
import { CHECK_PAGE, CHECK_PNG, fontOf, LETTERHEAD_CHECK_TEXT } from './check-page.ts';
import { drawPdf } from './draw.ts';
import type { FontFiles } from './fonts.ts';
import { pdfLetterheadMeasure, pdfMeasure } from './measure.ts';
import type { PictureBytes } from './pictures.ts';

/** All of these functions throw `PDF_UNAVAILABLE` if the fonts can't be loaded, and try again at the next call. */
export interface Renderer {
  readonly measure: TextMeasure;
  readonly letterheadMeasure: LetterheadMeasure;
  /** Draws pages as a PDF. The title helps users to tell open documents apart. */
  draw(pages: readonly LaidOutPage[], assets: PictureBytes, title?: string): Promise<Uint8Array>;
  /** Draws a small page with every font and a picture. Throws if that fails. */
  selfCheck(): Promise<void>;
}

function unavailable(cause?: unknown): DomainError {
  const refusal = new DomainError(
    'PDF_UNAVAILABLE',
    'PDFs cannot be made: the PDF writer or the font files could not be loaded.',
  );
  refusal.cause = cause;
  return refusal;
}

/**
 * Returns a function that creates a value at the first call and then reuses it. If creating it fails, the next call tries again.
 */
function onFirstUse<T>(make: () => T): () => T {
  let made: { value: T } | undefined;
  return () => {
    try {
      made ??= { value: make() };
      return made.value;
    } catch (error) {
      throw unavailable(error);
    }
  };
}

export function createRenderer(files: FontFiles): Renderer {
  const measure = onFirstUse(() => pdfMeasure(files));
  const letterheadMeasure = onFirstUse(() => {
    const made = pdfLetterheadMeasure(files);
    // A font file may open and still contain no usable font. Measuring a text finds this before any page is laid out.
    for (const face of LETTERHEAD_FACES) made.textWidth(LETTERHEAD_CHECK_TEXT, fontOf(face), 9);
    return made;
  });
  async function draw(pages: readonly LaidOutPage[], assets: PictureBytes, title?: string): Promise<Uint8Array> {
    measure();
    try {
      return await drawPdf(pages, assets, files, title);
    } catch (error) {
      throw unavailable(error);
    }
  }
  return {
    get measure() {
      return measure();
    },
    get letterheadMeasure() {
      return letterheadMeasure();
    },
    draw,
    async selfCheck() {
      const pdf = await draw([CHECK_PAGE], () => CHECK_PNG);
      if (Buffer.from(pdf.subarray(0, 5)).toString('latin1') !== '%PDF-') throw unavailable();
    },
  };
}
