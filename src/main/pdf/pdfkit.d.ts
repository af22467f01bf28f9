// What the PDF writer also takes, and its own types leave out.
declare namespace PDFKit.Mixins {
  /** Opened once and then placed any number of times. */
  interface OpenedPicture {
    width: number;
    height: number;
    /** Of a JPEG: the bytes that go into the document. */
    data?: Uint8Array;
  }

  interface PDFFont {
    registerFont(name: string, src: import('fontkit').Font): this;
  }

  interface PDFImage {
    openImage(src: Uint8Array): OpenedPicture;
    image(src: OpenedPicture | Uint8Array, x: number, y: number, options?: ImageOption): this;
  }
}
