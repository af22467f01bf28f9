// Draws the pictures of one document. If a picture is missing or damaged, its place stays empty and the document is still
// printed.
import { isDrawable } from '@orvane/contracts';
import { removeJpegMetadataAndRotation } from './jpeg.ts';
import { isPng, simplifyPng } from './png.ts';

/** Returns the bytes of a picture, or undefined if this computer doesn't have it. */
export type PictureBytes = (assetId: string) => Uint8Array | undefined;

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The maximum number of pixels in all pictures of a document together. */
const MOST_PIXELS_TOGETHER = 100_000_000;

export class Pictures {
  readonly #doc: PDFKit.PDFDocument;
  readonly #bytesOf: PictureBytes;
  /**
   * The pictures that were prepared for this document, by id. Each is embedded once, even if it appears on many pages. Null means
   * that it can't be drawn.
   */
  readonly #opened = new Map<string, PDFKit.Mixins.OpenedPicture | null>();
  #pixels = 0;

  constructor(doc: PDFKit.PDFDocument, bytesOf: PictureBytes) {
    this.#doc = doc;
    this.#bytesOf = bytesOf;
  }

  /** Draws a picture in the centre of the area, as large as fits without distortion. */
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

  /** Returns null if the picture can't be drawn. Damage must be found here, because drawing a damaged picture may never end. */
  #open(bytes: Uint8Array): PDFKit.Mixins.OpenedPicture | null {
    if (!isDrawable(bytes)) return null;
    try {
      const { width, height } = this.#doc.openImage(bytes);
      const pixels = width * height;
      if (!(pixels > 0) || this.#pixels + pixels > MOST_PIXELS_TOGETHER) return null;
      const picture = this.#doc.openImage(isPng(bytes) ? simplifyPng(bytes) : bytes);
      // `openImage` needed the metadata to find the picture's rotation, so the metadata is removed only now.
      if (picture.data) picture.data = removeJpegMetadataAndRotation(picture.data);
      this.#pixels += pixels;
      return picture;
    } catch {
      return null;
    }
  }
}
