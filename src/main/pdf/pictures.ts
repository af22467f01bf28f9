// The pictures of one document. Printing never stops for a picture: one that is not held or cannot be read leaves its box empty.
import { isDrawable } from '@orvane/contracts';
import { withoutNotes } from './jpeg.ts';
import { isPng, plainPng } from './png.ts';

/** A picture's bytes by its asset id; absent when it is not held. */
export type PictureBytes = (assetId: string) => Uint8Array | undefined;

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Those of all pictures of a document. */
const MOST_PIXELS_TOGETHER = 100_000_000;

export class Pictures {
  readonly #doc: PDFKit.PDFDocument;
  readonly #bytesOf: PictureBytes;
  /** Each is embedded once, on however many pages it stands; null for one that cannot be drawn. */
  readonly #opened = new Map<string, PDFKit.Mixins.OpenedPicture | null>();
  #pixels = 0;

  constructor(doc: PDFKit.PDFDocument, bytesOf: PictureBytes) {
    this.#doc = doc;
    this.#bytesOf = bytesOf;
  }

  /** Fitted into the area with its proportions kept, in its middle. */
  drawImage(assetId: string, { x, y, width, height }: Area): void {
    const picture = this.#find(assetId);
    if (picture) this.#doc.image(picture, x, y, { fit: [width, height], align: 'center', valign: 'center' });
  }

  #find(assetId: string): PDFKit.Mixins.OpenedPicture | null {
    const opened = this.#opened.get(assetId);
    if (opened !== undefined) return opened;
    const bytes = this.#bytesOf(assetId);
    const picture = bytes ? this.#open(bytes) : null;
    this.#opened.set(assetId, picture);
    return picture;
  }

  /** Whatever is wrong with it must show here: a document that has met a damaged picture while drawing never ends. */
  #open(bytes: Uint8Array): PDFKit.Mixins.OpenedPicture | null {
    if (!isDrawable(bytes)) return null;
    try {
      const { width, height } = this.#doc.openImage(bytes);
      const pixels = width * height;
      if (!(pixels > 0) || this.#pixels + pixels > MOST_PIXELS_TOGETHER) return null;
      const picture = this.#doc.openImage(isPng(bytes) ? plainPng(bytes) : bytes);
      // Only now that the PDF writer has read there which way up the picture stands.
      if (picture.data) picture.data = withoutNotes(picture.data);
      this.#pixels += pixels;
      return picture;
    } catch {
      return null;
    }
  }
}
