// Splits a line into parts that each use one font, and measures them. Layout and drawing both use this, so that their widths
// agree.
import { scriptRuns, splitByFont } from '@orvane/templates';
import type { Font } from 'fontkit';
import type { FontKey, FontSet, MalayalamFont, SignFont } from './fonts.ts';

/** The fonts for one text style, such as bold. */
export interface TextFonts {
  latin: FontKey;
  malayalam: MalayalamFont;
  /** The font for characters that the Latin and Malayalam fonts don't have. */
  sign: SignFont;
}

export interface FontRun {
  text: string;
  font: FontKey;
}

/** Matches text that every Latin font can draw. */
const PLAIN = /^[ -~]*$/;
const CONTROL = /\p{Cc}/gu;
/** Matches characters that need no glyph, such as joiners and soft hyphens. */
const INVISIBLE = /\p{Default_Ignorable_Code_Point}/u;

function covers(font: Font, text: string): boolean {
  for (const character of text) {
    if (!font.hasGlyphForCodePoint(character.codePointAt(0) ?? 0) && !INVISIBLE.test(character)) return false;
  }
  return true;
}

export function fontRuns(text: string, { latin, malayalam, sign }: TextFonts, fonts: FontSet): FontRun[] {
  if (PLAIN.test(text)) return text === '' ? [] : [{ text, font: latin }];
  // Tabs and other control characters become spaces. A letter and its separate accent become one character, because the fonts
  // lack some of the separate accents.
  return scriptRuns(text.replace(CONTROL, ' ').normalize()).flatMap(run =>
    cutAtSigns(run.text, run.malayalam ? malayalam : latin, sign, fonts),
  );
}

function cutAtSigns(text: string, own: FontKey, sign: SignFont, fonts: FontSet): FontRun[] {
  if (covers(fonts.get(own), text)) return [{ text, font: own }];
  return splitByFont(text, grapheme => runOf(grapheme, own, sign, fonts));
}

/** If no font has a character, its plain form is used: Na⁺ becomes Na+, and ℃ becomes °C. */
function runOf(grapheme: string, own: FontKey, sign: SignFont, fonts: FontSet): FontRun {
  for (const text of [grapheme, grapheme.normalize('NFKC')]) {
    for (const font of [own, sign]) if (covers(fonts.get(font), text)) return { text, font };
  }
  return { text: grapheme, font: sign };
}

/** Caches the width of each word, in ems. Measuring a word again would take a thousand times longer. */
const advances = new WeakMap<Font, Map<string, number>>();
const MAX_WORDS = 20_000;

function advanceOf(word: string, font: Font): number {
  let words = advances.get(font);
  if (!words) {
    words = new Map();
    advances.set(font, words);
  }
  let advance = words.get(word);
  if (advance === undefined) {
    // Documents keep bringing new names and numbers, so the cache of word widths is cleared when it is full.
    if (words.size === MAX_WORDS) words.clear();
    advance = font.layout(word).advanceWidth / font.unitsPerEm;
    words.set(word, advance);
  }
  return advance;
}

/**
 * Matches a word with the space after it. The PDF library also measures a line word by word, so the measured and drawn widths
 * agree.
 */
const WORD = /[^ ]* |[^ ]+/g;

const SPACE = 0x20;
const PLAIN_COUNT = 0x7f - SPACE;

/**
 * A cache for each font: the width that an ASCII character adds to a line, depending on the character before it. Long tables
 * contain thousands of different numbers, so caching whole words isn't enough.
 */
const steps = new WeakMap<Font, Float64Array>();

/**
 * Returns the width of a text in ems. Returns infinity if the text contains ligatures, such as "fi", or characters other than
 * printable ASCII. Such a text must be measured in another way.
 */
function plainAdvance(text: string, font: Font): number {
  let known = steps.get(font);
  if (!known) {
    known = new Float64Array(PLAIN_COUNT * PLAIN_COUNT).fill(Number.NaN);
    steps.set(font, known);
  }
  let advance = 0;
  let before = 0;
  for (let index = 0; index < text.length; index++) {
    const character = text.charCodeAt(index) - SPACE;
    if (character < 0 || character >= PLAIN_COUNT) return Number.POSITIVE_INFINITY;
    const pair = before * PLAIN_COUNT + character;
    let step = known[pair] ?? Number.NaN;
    if (Number.isNaN(step)) {
      step = stepAfter(before, character, font);
      known[pair] = step;
    }
    advance += step;
    before = character;
  }
  return advance;
}

/**
 * Pairs of letters that a font may draw as one glyph. The space beside this glyph may differ from that beside single letters, so
 * texts with such pairs are measured word by word.
 */
const LIGATURES = new Set(['ff', 'fi', 'fl']);

/**
 * Returns the width that `character` adds if it follows `before`. Both are ASCII codes minus 32. If `before` is 0, it is a space
 * or the start of the text, and no kerning applies. Returns infinity for ligatures, which must be measured in another way.
 */
function stepAfter(before: number, character: number, font: Font): number {
  const letter = String.fromCharCode(SPACE + character);
  if (before === 0) return advanceOf(letter, font);
  const previous = String.fromCharCode(SPACE + before);
  if (LIGATURES.has(previous + letter)) return Number.POSITIVE_INFINITY;
  return advanceOf(previous + letter, font) - advanceOf(previous, font);
}

export function runWidth({ text, font: key }: FontRun, size: number, fonts: FontSet): number {
  const font = fonts.get(key);
  const plain = plainAdvance(text, font);
  if (plain < Number.POSITIVE_INFINITY) return plain * size;
  let advance = 0;
  for (const [word] of text.matchAll(WORD)) advance += advanceOf(word, font);
  return advance * size;
}

/** The width of a text on one line, in points. */
export function lineWidth(text: string, textFonts: TextFonts, size: number, fonts: FontSet): number {
  // Most texts contain only ASCII characters, and their width can be calculated quickly. So this is tried first.
  const plain = plainAdvance(text, fonts.get(textFonts.latin));
  if (plain < Number.POSITIVE_INFINITY) return plain * size;
  return fontRuns(text, textFonts, fonts).reduce((width, run) => width + runWidth(run, size, fonts), 0);
}
