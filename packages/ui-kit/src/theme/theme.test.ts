/*
 * Checks the contrast of the theme's colours without a browser, by reading the stylesheet as text.
 * Colours written as a `light-dark()` pair of hex values are collected by name, and the tests then
 * compare lists of text colours with the backgrounds they may stand on, in both themes. The
 * luminance and ratio formulas are those of WCAG, with a minimum of 4.5 for text and 3 for the
 * borders of controls.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const TEXTS = ['ink', 'muted', 'accent', 'ok', 'info', 'soon', 'late', 'warn'];
const TINTS = ['accent', 'ok', 'info', 'soon', 'late', 'warn'].map(tone => `${tone}-tint`);
const GROUNDS = ['paper', 'sheet', 'ground', 'stripe', 'hover', ...TINTS, 'money-in', 'money-out', 'money-owed'];
const FILLS = ['accent-fill', 'accent-fill-deep', 'warn-fill', 'warn-fill-deep'];
const STRIPS = ['rail', 'rail-lift'];
const ON_STRIPS = ['rail-ink', 'rail-muted', 'rail-mark', 'rail-warn'];
const LINES = ['edge', 'line'];

type Colour = { light: string; dark: string };

const sheet = readFileSync(new URL('./theme.css', import.meta.url), 'utf8');
const colours = new Map<string, Colour>();
for (const [, name = '', light = '', dark = ''] of sheet.matchAll(/--color-([\w-]+): light-dark\((#\w{6}), (#\w{6})\);/g)) {
  colours.set(name, { light, dark });
}

function luminance(hex: string): number {
  // Red, green and blue start at offsets 1, 3 and 5 of a value such as '#rrggbb'. Each is scaled
  // to between 0 and 1 and made linear before it is weighted.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map(at => {
    const part = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(one: string, other: string): number {
  // The darker colour goes below the line, so the order of the arguments doesn't matter. Black and
  // white give 1.05 / 0.05 = 21, the highest ratio.
  const [low = 0, high = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (high + 0.05) / (low + 0.05);
}

function pairsBelow(least: number, texts: string[], grounds: string[]): string[] {
  const faults: string[] = [];
  for (const text of texts) {
    for (const ground of grounds) {
      for (const theme of ['light', 'dark'] as const) {
        const ratio = contrast(colours.get(text)?.[theme] ?? '', colours.get(ground)?.[theme] ?? '');
        // A name that the stylesheet lacks gives NaN as its ratio. The negated test reports that
        // as a fault, whereas `ratio < least` would let it pass.
        if (!(ratio >= least)) faults.push(`${text} on ${ground}, ${theme}: ${ratio.toFixed(2)}`);
      }
    }
  }
  return faults;
}

test('every colour of the theme is covered by the contrast rules of this file', () => {
  const ruled = [...TEXTS, ...GROUNDS, ...FILLS, 'on-fill', ...STRIPS, ...ON_STRIPS, ...LINES];
  expect([...colours.keys()].sort()).toEqual(ruled.sort());
  // The pattern that fills `colours` skips declarations in any other format. Counting all
  // declarations makes such a colour fail here instead of going unchecked.
  expect(sheet.match(/--color-[\w-]+:/g)).toHaveLength(colours.size);
});

test('every text colour has enough contrast on every background that it is used on', () => {
  expect(pairsBelow(4.5, TEXTS, GROUNDS)).toEqual([]);
  expect(pairsBelow(4.5, ['on-fill'], FILLS)).toEqual([]);
  expect(pairsBelow(4.5, ON_STRIPS, STRIPS)).toEqual([]);
});

test('the border of a control has enough contrast on cards and on the page', () => {
  expect(pairsBelow(3, ['edge'], ['paper', 'sheet'])).toEqual([]);
});
