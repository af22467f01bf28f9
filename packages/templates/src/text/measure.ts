// Measures texts for page layouts. The sizes are read from the font files that the PDF embeds, so every line fits exactly where
// it is drawn.

export type PageFont = 'regular' | 'bold' | 'italic';

/** All sizes are in points. */
export interface TextMeasure {
  /** The width of a text on one line. Spaces at its start and end count too. */
  textWidth(text: string, font: PageFont, size: number): number;
  /** The distance from the top of one line to the top of the next. */
  lineHeight(font: PageFont, size: number): number;
}
