// How layouts learn the size of a text. They never guess it: the one measure reads the font files that the PDF embeds,
// so that every line fits exactly where it is drawn.

/** The fonts of page text. */
export type PageFont = 'regular' | 'bold' | 'italic';

/** All sizes are in points. */
export interface TextMeasure {
  /** The width of a text set on one line; spaces count. */
  textWidth(text: string, font: PageFont, size: number): number;
  /** From the top of one line to the top of the next. */
  lineHeight(font: PageFont, size: number): number;
}
