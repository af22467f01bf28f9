import { describe, expect, it } from 'vitest';
import { letterheadDesignSchema, looseLetterheadDesignSchema } from './design.ts';
import { LETTERHEAD_COLOUR_SETS, LETTERHEAD_LOGO, MM, unknownFields } from './terms.ts';

const { label: _, ...teal } = LETTERHEAD_COLOUR_SETS.teal;
const place = { id: 'a', x: -20, y: -5, w: 100, h: 20, locked: false };
const text = {
  ...place,
  kind: 'text',
  text: '{lab.name}',
  font: 'sans',
  size: 6,
  bold: true,
  italic: false,
  align: 'left',
  colour: '#0b6b6b',
};
const picture = { ...place, kind: 'picture', assetId: LETTERHEAD_LOGO, ratio: 0, opacity: 1 };
const line = { ...place, kind: 'line', colour: '#0b6b6b', thickness: 0.25 };
const background = {
  colours: { set: 'teal', ...teal },
  page: 'none',
  watermarkPercent: 30,
  shape: 'wave',
  depth: 60,
  tone: 'soft',
  pattern: 'none',
  repeatAtFooter: false,
};
const design = { headerHeight: 10 * MM, footerHeight: 0, preprinted: false, background, elements: [text, picture, line] };

const problemsOf = (fields: object) =>
  letterheadDesignSchema.safeParse({ ...design, ...fields }).error?.issues.map(issue => issue.path.join('.')) ?? [];

describe('a letterhead design', () => {
  it.each([
    ['a header of 10 mm and a footer of none', {}],
    ['a header of 120 mm and a footer of 80 mm', { headerHeight: 120 * MM, footerHeight: 80 * MM }],
    ['several lines of text and a lone brace', { elements: [{ ...text, text: 'Page {page} of {pages}\n\t{' }] }],
    ['100 elements', { elements: Array(100).fill(line) }],
  ])('is accepted with %s', (_, fields) => {
    expect(problemsOf(fields)).toEqual([]);
  });

  it.each([
    ['a header below 10 mm', { headerHeight: 9.99 * MM }, 'headerHeight'],
    ['a header above 120 mm', { headerHeight: 120.01 * MM }, 'headerHeight'],
    ['a footer below the page', { footerHeight: -0.5 }, 'footerHeight'],
    ['101 elements', { elements: Array(101).fill(line) }, 'elements'],
    ['an element without width', { elements: [{ ...line, w: 0 }] }, 'elements.0.w'],
    ['a hairline too thin to print', { elements: [{ ...line, thickness: 0.2 }] }, 'elements.0.thickness'],
    ['a picture that is not stored', { elements: [{ ...picture, assetId: 'logo' }] }, 'elements.0.assetId'],
    ['a colour in capitals', { elements: [{ ...text, colour: '#0B6B6B' }] }, 'elements.0.colour'],
    ['a carriage return', { elements: [{ ...text, text: 'a\r\nb' }] }, 'elements.0.text'],
    [
      'a watermark too strong to read through',
      { background: { ...background, watermarkPercent: 31 } },
      'background.watermarkPercent',
    ],
    ['a key of another kind of element', { elements: [{ ...line, radius: 1 }] }, 'elements.0'],
  ])('is refused with %s', (_, fields, path) => {
    expect(problemsOf(fields)).toEqual([path]);
  });

  it('is refused if a text contains an unknown field in braces', () => {
    const elements = [{ ...text, text: 'Fax {lab.fax}' }];
    expect(letterheadDesignSchema.safeParse({ ...design, elements }).error?.issues).toMatchObject([
      { path: ['elements', 0, 'text'], message: 'Names a field that does not exist' },
    ]);
  });

  it('from a newer server is read without unknown keys but with the usual limits', () => {
    const newer = { ...design, watermark: 'x', elements: [{ ...line, dashed: true }] };
    expect(looseLetterheadDesignSchema.parse(newer)).toStrictEqual({ ...design, elements: [line] });
    expect(letterheadDesignSchema.safeParse(newer).success).toBe(false);
    expect(looseLetterheadDesignSchema.safeParse({ ...newer, elements: [{ ...text, text: '{lab.fax}' }] }).success).toBe(false);
  });
});

it('lists unknown field names in order, including names that every object inherits', () => {
  expect(unknownFields('{toString} {page} {} {{lab.fax}} {lab.name {toString}')).toEqual(['toString', '', 'lab.fax', 'toString']);
});
