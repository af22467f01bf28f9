// Functions of the PDF library that are missing in its own type declarations.
declare namespace PDFKit.Mixins {
  /** A picture that was opened once and can be drawn many times. */
  interface OpenedPicture {
    width: number;
    height: number;
    /** The bytes that are embedded in the document. This property is set only for JPEGs. */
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
