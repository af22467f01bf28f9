// Cuts a line into the stretches that one font can set, and measures them. Measuring and drawing both go through here.
import { graphemeRuns, scriptRuns } from '@orvane/templates';
import type { Font } from 'fontkit';
import type { FontKey, FontSet, MalayalamFont, SignFont } from './fonts.ts';

/** The fonts that the texts of one style are set in. */
export interface TextFonts {
  latin: FontKey;
  malayalam: MalayalamFont;
  /** Takes what the font of a run has no glyph for. */
  sign: SignFont;
}

export interface FontRun {
  text: string;
  font: FontKey;
}

/** Every Latin font holds these. */
const PLAIN = /^[ -~]*$/;
const CONTROL = /\p{Cc}/gu;
/** Joiners, soft hyphens and the like shape or part words; no font need draw them. */
const INVISIBLE = /\p{Default_Ignorable_Code_Point}/u;

function covers(font: Font, text: string): boolean {
  for (const character of text) {
    if (!font.hasGlyphForCodePoint(character.codePointAt(0) ?? 0) && !INVISIBLE.test(character)) return false;
  }
  return true;
}

export function fontRuns(text: string, { latin, malayalam, sign }: TextFonts, fonts: FontSet): FontRun[] {
  if (PLAIN.test(text)) return text === '' ? [] : [{ text, font: latin }];
  // A tab in a result or a note is a space to its reader. Letters with accents are composed, as fonts hold them.
  return scriptRuns(text.replace(CONTROL, ' ').normalize()).flatMap(run =>
    cutAtSigns(run.text, run.malayalam ? malayalam : latin, sign, fonts),
  );
}

function cutAtSigns(text: string, own: FontKey, sign: SignFont, fonts: FontSet): FontRun[] {
  if (covers(fonts.get(own), text)) return [{ text, font: own }];
  return graphemeRuns(text, grapheme => runOf(grapheme, own, sign, fonts));
}

/** What no font holds is set in its plain form where one holds that: Na⁺ as Na+, ℃ as °C. */
function runOf(grapheme: string, own: FontKey, sign: SignFont, fonts: FontSet): FontRun {
  for (const text of [grapheme, grapheme.normalize('NFKC')]) {
    for (const font of [own, sign]) if (covers(fonts.get(font), text)) return { text, font };
  }
  return { text: grapheme, font: sign };
}

/** Advances in ems by font and word. Shaping a word costs a thousand times a look-up, and lines are measured word by word. */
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
    // Names and numbers never end, so the memory of them must.
    if (words.size === MAX_WORDS) words.clear();
    advance = font.layout(word).advanceWidth / font.unitsPerEm;
    words.set(word, advance);
  }
  return advance;
}

/** A word with the space after it: the PDF writer shapes a line in these pieces, so their widths add up to what it draws. */
const WORD = /[^ ]* |[^ ]+/g;

const SPACE = 0x20;
const PLAIN_COUNT = 0x7f - SPACE;

/** By font: how far each plain character moves the line on after each other one. A long table holds thousands of new figures. */
const steps = new WeakMap<Font, Float64Array>();

/** Infinite for a text in which a letter's place depends on more than the one before it. */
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

/** These may be a single glyph, which stands apart from its neighbours as neither letter does. */
const LIGATURES = new Set(['ff', 'fi', 'fl']);

/** Nothing is drawn closer to a space, nor to the start, which counts as one. */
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

/** The width of a text set on one line. */
export function lineWidth(text: string, textFonts: TextFonts, size: number, fonts: FontSet): number {
  // Most texts are plain, and layouts ask for the width of every piece they try.
  const plain = plainAdvance(text, fonts.get(textFonts.latin));
  if (plain < Number.POSITIVE_INFINITY) return plain * size;
  return fontRuns(text, textFonts, fonts).reduce((width, run) => width + runWidth(run, size, fonts), 0);
}
