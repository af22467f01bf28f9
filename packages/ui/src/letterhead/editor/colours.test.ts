/*
 * Checks how colours are swapped, derived and judged, using literal expected values so that a
 * changed formula or limit shows up. The designs are variations of one template, with elements
 * that differ only in id and colour. Several cases sit right beside a limit, such as an alpha of
 * 127 or a depth of 17.
 */
import { LETTERHEAD_COLOUR_SETS, type LetterheadDesign, letterheadDesignSchema } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import { expect, test } from 'vitest';
import { applyColourSet, inkWarning, logoColour, ownColours, tooLightForWhiteText } from './colours.ts';
import { newElement } from './elements.ts';

/**
 * The first test relies on this template using the teal set.
 */
const band = letterheadTemplate('band');
const text = { ...newElement(band, 'text'), colour: '#161b1d' };
const coloured = (...colours: string[]): LetterheadDesign => ({
  ...band,
  elements: colours.map((colour, place) => ({ ...text, id: `el-${place}`, colour })),
});
/**
 * Gives null for an element without a `colour` field, which keeps the positions aligned.
 */
const coloursOf = ({ elements }: LetterheadDesign) => elements.map(el => ('colour' in el ? el.colour : null));

test('a new colour set recolours texts in the old set’s colours, and dark teal only if the old set was teal', () => {
  // The capitals in the first colour check that case is ignored when colours are compared.
  const maroon = applyColourSet(coloured('#0B6B6B', '#074b4b', '#e3f1f0', '#161b1d'), {
    set: 'maroon',
    ...LETTERHEAD_COLOUR_SETS.maroon,
  });
  expect(coloursOf(maroon)).toEqual(['#7a1f2b', '#7a1f2b', '#f6e6e8', '#161b1d']);
  // The built-in colour sets have a label. The server would refuse a design that contains it.
  expect(letterheadDesignSchema.safeParse(maroon).success).toBe(true);

  // Here dark teal sits in a maroon design, so it counts as the user's own choice and stays.
  const typed = { ...maroon, elements: [{ ...text, colour: '#074b4b' }] };
  expect(coloursOf(applyColourSet(typed, { set: 'navy', ...LETTERHEAD_COLOUR_SETS.navy }))).toEqual(['#074b4b']);
});

test('a colour set can be made from a single colour', () => {
  // Soft is 88 % white: red 161 becomes 161 × 0.12 + 255 × 0.88 = 243.72, rounded to 244, or f4.
  // Paper is 96 % white.
  expect(ownColours('#A14A00')).toEqual({ strong: '#a14a00', soft: '#f4e9e0', paper: '#fbf8f5' });
});

test.each([
  ['#c9cfcc', true],
  ['#e3f1f0', true],
  ['#0b6b6b', false],
  ['#a14a00', false],
])('white text on %s is hard to read: %s', (colour, light) => {
  expect(tooLightForWhiteText(colour)).toBe(light);
});

const teal = [11, 107, 107, 255];
const orange = [255, 153, 0, 255];
// Orange is darkened by 5 % at a time, rounding at each step, until the contrast reaches 4.5: red
// falls from 255 to 170 in eight steps. The grey case has channels only 10 apart, below the
// required 24.
test.each([
  ['orange, darkened until white text can be read on it', orange, { strong: '#aa6500', soft: '#f5ede0', paper: '#fcf9f5' }],
  ['the first of two equally frequent colours', [...teal, ...orange, ...orange, ...teal], ownColours('#0b6b6b')],
  ['missing if the logo is transparent', [255, 0, 0, 127], null],
  ['missing if the logo is grey', [200, 200, 190, 255], null],
  ['missing if there is only half a pixel', [255, 0, 0], null],
])('the colour set made from a logo is %s', (_, pixels, colours) => {
  expect(logoColour(pixels)).toEqual(colours);
});

// Depth 18 is the first that warns. A soft tone or a double rule never does on an untinted page,
// however large the depth.
test.each([
  [{ tone: 'strong', shape: 'band', depth: 18, repeatAtFooter: true }, 'A strong shape 18 mm deep, at the top and bottom,'],
  [{ tone: 'strong', shape: 'band', depth: 17 }, null],
  [{ tone: 'soft', shape: 'wave', depth: 40 }, null],
  [{ tone: 'strong', shape: 'double', depth: 40 }, null],
  [{ page: 'tint', shape: 'none' }, 'A tinted page uses toner'],
] as const)('with the background %j, the warning about ink is: %s', (change, words) => {
  const warning = inkWarning({ ...band.background, ...change });
  if (words === null) expect(warning).toBeNull();
  else expect(warning).toContain(words);
});
