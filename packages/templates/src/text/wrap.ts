// Fits text into a given width: wraps it at spaces, breaks words that are too wide, or cuts it to one line.
import type { PageFont, TextMeasure } from './measure.ts';

/** Returns the width of a text on one line, in points. */
export type WidthOf = (text: string) => number;

const graphemes = new Intl.Segmenter('en', { granularity: 'grapheme' });

/** Splits a text into lines that fit `width`. Each line feed starts a new line, and several spaces become one. */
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
    // If the word is wider than a line, it is broken into pieces. The last piece begins a new line, to which the next words may
    // be added.
    line = pieces.pop() ?? '';
    lines.push(...pieces);
  }
  lines.push(line);
  return lines;
}

export function wrapText(text: string, width: number, font: PageFont, size: number, measure: TextMeasure): string[] {
  return wrapBy(text, width, piece => measure.textWidth(piece, font, size));
}

/** Breaks a word into pieces that fit the width. A single grapheme isn't broken, even if it is wider. */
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

/**
 * Longer texts are cut to this length before they are measured, because measuring is slow. No line has room for so many
 * characters.
 */
const MOST_LINE_CHARS = 1000;

export const toSingleSpaces = (text: string): string => text.replace(/\s+/gu, ' ').trim();

/** Fits a text into one line. All white space becomes single spaces, and a text that is cut ends in "…". */
export function fitLine(text: string, width: number, font: PageFont, size: number, measure: TextMeasure): string {
  const flat = toSingleSpaces(text);
  if (flat.length <= MOST_LINE_CHARS && measure.textWidth(flat, font, size) <= width) return flat;
  const characters = Array.from(flat.slice(0, MOST_LINE_CHARS));
  const cutTo = (kept: number) => `${characters.slice(0, kept).join('').trimEnd()}…`;
  let fits = 0;
  let tooLong = characters.length + 1;
  while (tooLong - fits > 1) {
    const kept = Math.floor((fits + tooLong) / 2);
    if (measure.textWidth(cutTo(kept), font, size) <= width) fits = kept;
    else tooLong = kept;
  }
  return cutTo(fits);
}

/** Fits the end of a short text, such as a name, into one line. A text that is cut begins with "…". */
export function fitEnd(text: string, width: number, widthOf: WidthOf): string {
  const letters = Array.from(graphemes.segment(text), ({ segment }) => segment);
  let end = text;
  while (letters.length > 0 && widthOf(end) > width) {
    letters.shift();
    end = `…${letters.join('').trimStart()}`;
  }
  return end;
}
