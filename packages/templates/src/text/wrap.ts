// Fitting text into a width: wrapping at spaces, breaking words that are too wide, cutting to one line.
import type { PageFont, TextMeasure } from './measure.ts';

/** The width in points of a text set on one line. */
export type WidthOf = (text: string) => number;

const graphemes = new Intl.Segmenter('en', { granularity: 'grapheme' });

/** The lines a text takes. Line feeds stay where they are written; runs of spaces become one. */
export function wrapBy(text: string, width: number, widthOf: WidthOf): string[] {
  if (text === '') return [];
  return text.split('\n').flatMap(paragraph => wrapParagraph(paragraph, width, widthOf));
}

function wrapParagraph(paragraph: string, width: number, widthOf: WidthOf): string[] {
  const lines: string[] = [];
  let line = '';
  for (const word of paragraph.split(' ')) {
    if (word === '') continue;
    const longer = line === '' ? word : `${line} ${word}`;
    if (widthOf(longer) <= width) {
      line = longer;
      continue;
    }
    if (line !== '') lines.push(line);
    const pieces = widthOf(word) <= width ? [word] : breakWord(word, width, widthOf);
    // The last piece starts a line that later words may join.
    line = pieces.pop() ?? '';
    lines.push(...pieces);
  }
  lines.push(line);
  return lines;
}

export function wrapText(text: string, width: number, font: PageFont, size: number, measure: TextMeasure): string[] {
  return wrapBy(text, width, piece => measure.textWidth(piece, font, size));
}

/** The pieces of a word, none wider than the width unless it is a single grapheme. */
export function breakWord(word: string, width: number, widthOf: WidthOf): string[] {
  const pieces: string[] = [];
  let piece = '';
  for (const { segment } of graphemes.segment(word)) {
    if (piece !== '' && widthOf(piece + segment) > width) {
      pieces.push(piece);
      piece = segment;
    } else {
      piece += segment;
    }
  }
  if (piece !== '') pieces.push(piece);
  return pieces;
}

/** One line for an area of fixed height: all white space becomes single spaces, and a text that is cut ends in "…". */
export function fitLine(text: string, width: number, font: PageFont, size: number, measure: TextMeasure): string {
  const flat = text.replace(/\s+/gu, ' ').trim();
  if (measure.textWidth(flat, font, size) <= width) return flat;
  const characters = Array.from(flat);
  for (let kept = characters.length; kept > 0; kept--) {
    const candidate = `${characters.slice(0, kept).join('').trimEnd()}…`;
    if (measure.textWidth(candidate, font, size) <= width) return candidate;
  }
  return '…';
}
