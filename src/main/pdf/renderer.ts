// The one way to measure and draw documents. Fonts are read when they are first needed, so that missing font files keep
// nobody from starting the application: only making a PDF refuses.
import { DomainError } from '@orvane/domain';
import { type LaidOutPage, LETTERHEAD_FACES, type LetterheadMeasure, type TextMeasure } from '@orvane/templates';
import { CHECK_PAGE, CHECK_PNG, fontOf, LETTERHEAD_CHECK_TEXT } from './check-page.ts';
import { drawPdf } from './draw.ts';
import type { FontFiles } from './fonts.ts';
import { pdfLetterheadMeasure, pdfMeasure } from './measure.ts';
import type { PictureBytes } from './pictures.ts';

/** Everything here refuses with `PDF_UNAVAILABLE`, and tries again the next time. */
export interface Renderer {
  readonly measure: TextMeasure;
  readonly letterheadMeasure: LetterheadMeasure;
  /** The title tells documents apart that stand open together. */
  draw(pages: readonly LaidOutPage[], assets: PictureBytes, title?: string): Promise<Uint8Array>;
  /** Draws a small page that touches every font and a picture. */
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

/** Made on first use and then kept; a failure is not. */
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
    // A file may open and still hold no usable font; that must show before any page is laid out.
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
