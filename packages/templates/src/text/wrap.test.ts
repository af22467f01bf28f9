/*
 * Checks how texts are wrapped, cut to one line and split by script. Widths are simple arithmetic
 * instead of real font sizes, so each expected line can be counted by hand.
 */
import { describe, expect, it, test } from 'vitest';
import { evenMeasure } from './even-measure.fixture.ts';
import { scriptRuns } from './script-runs.ts';
import { breakWord, fitLine, wrapBy } from './wrap.ts';

/**
 * Counts UTF-16 units, so a letter with a combining accent is 2 wide.
 */
const lengthOf = (text: string) => text.length;

test.each([
  ['an empty text has no lines', '', []],
  ['a line feed starts a new line', '\n', ['', '']],
  ['a text of spaces has one empty line', '   ', ['']],
  ['several spaces become one', '  one   two ', ['one two']],
  ['a line may fill the width exactly', '12345 7890', ['12345 7890']],
  ['a word that no longer fits starts the next line', '12345 78901', ['12345', '78901']],
  [
    'a word wider than the width is broken, and later words follow its last piece',
    'ab 1234567890abc de',
    ['ab', '1234567890', 'abc de'],
  ],
  ['a tab is part of its word', 'one\ttwo', ['one\ttwo']],
  ['typed line breaks are kept', 'one\n\ntwo', ['one', '', 'two']],
])('wrapping: %s', (_, text, lines) => {
  expect(wrapBy(text, 10, lengthOf)).toEqual(lines);
});

test('a word is broken only between graphemes, and a grapheme that is too wide gets a piece of its own', () => {
  // This consonant and its vowel sign are two characters, but one grapheme.
  expect(breakWord('കിളി', 1, lengthOf)).toEqual(['കി', 'ളി']);
  // Each accented letter is 2 wide, so two of them fill the width of 4 and the last letter starts
  // a new piece.
  expect(breakWord('e\u0301e\u0301e', 4, lengthOf)).toEqual(['e\u0301e\u0301', 'e']);
});

test.each([
  ['one\t two\nthree', 100, 'one two three'],
  ['one two three', 40, 'one two…'],
  // The space before the cut is removed.
  ['one two three', 25, 'one…'],
  ['one', 1, '…'],
  // The text is cut between characters, never within one.
  ['😀😀😀', 10, '😀…'],
])('%j fitted into %i points is %j', (text, width, line) => {
  // At size 10 each character is 5 points wide. A width of 40 has room for 8 characters, and "one
  // two…" has exactly 8.
  expect(fitLine(text, width, 'regular', 10, evenMeasure)).toBe(line);
});

test('cutting a line takes only a few measurements, however long its text', () => {
  let measured = 0;
  const counting = {
    ...evenMeasure,
    // Adds up the characters measured, not the calls, since long texts are what makes measuring
    // slow.
    textWidth: (...[text, font, size]: Parameters<typeof evenMeasure.textWidth>) => {
      measured += text.length;
      return evenMeasure.textWidth(text, font, size);
    },
  };
  // 100 points hold 20 characters: 19 letters and the "…".
  expect(fitLine('x'.repeat(1_000_000), 100, 'regular', 10, counting)).toBe(`${'x'.repeat(19)}…`);
  // The text is first cut to 1,000 characters. Halving the range then takes ten measurements, of
  // 1,076 characters together.
  expect(measured).toBeLessThan(10_000);
});

describe('script runs', () => {
  // Puts Malayalam runs into an array of their own, so that the expected values show which runs
  // are which.
  const runsOf = (text: string) => scriptRuns(text).map(run => (run.malayalam ? [run.text] : run.text));

  it('separates Malayalam words from the spaces around them', () => {
    expect(runsOf('Lab No 42')).toEqual(['Lab No 42']);
    expect(runsOf('Dr അനിൽ കുമാർ, MD')).toEqual(['Dr ', ['അനിൽ'], ' ', ['കുമാർ'], ', MD']);
    expect(runsOf('')).toEqual([]);
  });

  // A joiner takes the script of the run before it. At the start of a text, or after a Latin
  // letter, it isn't Malayalam.
  it('keeps a joiner with the letters before it', () => {
    expect(runsOf('ന്\u200dറ')).toEqual([['ന്\u200dറ']]);
    expect(runsOf('\u200dന')).toEqual(['\u200d', ['ന']]);
    expect(runsOf('a\u200cന')).toEqual(['a\u200c', ['ന']]);
  });
});
