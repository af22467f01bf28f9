// The pictures of one document. Printing never stops for a picture: one that is not held or cannot be read leaves its box empty.
import PDFDocument from 'pdfkit';

/** A picture's bytes by its asset id; absent when it is not held. */
export type PictureBytes = (assetId: string) => Uint8Array | undefined;

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

export class Pictures {
  readonly #doc: PDFKit.PDFDocument;
  readonly #bytesOf: PictureBytes;
  /** Each is embedded once, on however many pages it stands; null for one that cannot be drawn. */
  readonly #opened = new Map<string, PDFKit.Mixins.OpenedPicture | null>();

  constructor(doc: PDFKit.PDFDocument, bytesOf: PictureBytes) {
    this.#doc = doc;
    this.#bytesOf = bytesOf;
  }

  /** Fitted into the area with its proportions kept, in its middle. */
  drawImage(assetId: string, { x, y, width, height }: Area): void {
    const picture = this.#open(assetId);
    if (picture) this.#doc.image(picture, x, y, { fit: [width, height], align: 'center', valign: 'center' });
  }

  #open(assetId: string): PDFKit.Mixins.OpenedPicture | null {
    const opened = this.#opened.get(assetId);
    if (opened !== undefined) return opened;
    const bytes = this.#bytesOf(assetId);
    const picture = bytes && isReadable(bytes) ? this.#doc.openImage(bytes) : null;
    this.#opened.set(assetId, picture);
    return picture;
  }
}

/** Tried in a document of its own: one that has met a damaged picture never ends. */
function isReadable(bytes: Uint8Array): boolean {
  const scratch = new PDFDocument({ font: '' });
  try {
    scratch.image(scratch.openImage(bytes), 0, 0);
    return true;
  } catch {
    return false;
  }
}
