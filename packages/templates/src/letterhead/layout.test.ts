import { LETTERHEAD_COLOUR_SETS, type LetterheadDesign, type LetterheadElement } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import type { LetterheadMeasure } from './faces.ts';
import type { LetterheadContext } from './fields.ts';
import { isOverReport, layoutLetterhead, letterheadElementHeight } from './layout.ts';
import { geometryOfPrinted, printedLetterheadFrame } from './printed.ts';

/** A simple text measure: every character is half as wide as it is high. */
const measure: LetterheadMeasure = { textWidth: (text, _font, size) => (text.length * size) / 2 };

const lab = { labName: 'City Lab', addressLines: ['a', 'b', 'c'], phone: '', email: '', registrationNumber: '' };
const context: LetterheadContext = { lab, page: 1, pages: 2, printed: 'now', number: 'R1' };

const { label: _, ...teal } = LETTERHEAD_COLOUR_SETS.teal;
const plain: LetterheadDesign['background'] = {
  colours: { set: 'teal', ...teal },
  page: 'none',
  watermarkPercent: 10,
  shape: 'none',
  depth: 60,
  tone: 'soft',
  pattern: 'none',
  repeatAtFooter: false,
};

const place = { x: 100, y: 20, w: 200, h: 20, locked: false };
const text = (fields: Partial<Extract<LetterheadElement, { kind: 'text' }>> = {}): LetterheadElement => ({
  id: 'text',
  kind: 'text',
  ...place,
  text: '{lab.address}',
  font: 'serif',
  size: 10,
  bold: false,
  italic: true,
  align: 'center',
  colour: '#000000',
  ...fields,
});
const logo: LetterheadElement = { id: 'logo', kind: 'picture', ...place, assetId: 'letterhead-logo', ratio: 0, opacity: 0.5 };
const box = (fields: object): LetterheadElement => ({ id: 'box', kind: 'box', ...place, fill: '#ffffff', radius: 4, ...fields });
const line: LetterheadElement = { id: 'line', kind: 'line', ...place, colour: '#111111', thickness: 0.75 };

const design = (elements: LetterheadElement[], background: Partial<typeof plain> = {}): LetterheadDesign => ({
  headerHeight: 100,
  footerHeight: 41.89,
  preprinted: false,
  background: { ...plain, ...background },
  elements,
});
const boxesOf = (...args: Parameters<typeof design>) => layoutLetterhead(design(...args), context, measure).boxes;

describe('a letterhead', () => {
  it('draws the lines of a text below each other, even beyond the height of its element', () => {
    expect(boxesOf([text()])).toMatchObject([
      { kind: 'text', text: 'a', x: 100, y: 20, width: 200, align: 'center', font: { family: 'serif', italic: true } },
      { text: 'b', y: 33 },
      { text: 'c', y: 46 },
    ]);
  });

  it('shows texts as typed, with their fields, while they are edited', () => {
    expect(layoutLetterhead(design([text()]), context, measure, { fields: 'show' }).boxes).toMatchObject([
      { text: '{lab.address}' },
    ]);
  });

  it('draws elements from back to front, and a line with its own thickness, not the height of its element', () => {
    expect(boxesOf([line, box({}), logo])).toEqual([
      { kind: 'rect', x: 100, y: 20, width: 200, height: 0.75, fill: '#111111', radius: 0, opacity: 1 },
      { kind: 'rect', x: 100, y: 20, width: 200, height: 20, fill: '#ffffff', radius: 4, opacity: 1 },
      { kind: 'image', x: 100, y: 20, width: 200, height: 20, assetId: 'letterhead-logo', opacity: 0.5 },
    ]);
  });

  it('calculates the height of a text with its fields filled in', () => {
    expect(letterheadElementHeight(text(), context, measure)).toBe(41);
    expect(letterheadElementHeight(text({ h: 50 }), context, measure)).toBe(50);
  });

  it.each([
    ['a stripe down the side', box({ y: 300, w: 20 }), false],
    ['a box in the middle', box({ y: 300, w: 30 }), true],
    ['a line that touches the body', { ...line, y: 82 }, false],
    ['a line that reaches into the body', { ...line, y: 82.01 }, true],
    ['a picture in the left margin', { ...logo, y: 300, x: 0, w: 29 }, false],
    ['a picture at the foot', { ...logo, y: 798 }, false],
  ])('%s overlaps the text of the report: %s', (_, element, over) => {
    expect(isOverReport(element, element.h, 100, 800)).toBe(over);
  });
});

describe('a background', () => {
  it('draws tint, shapes and watermark below the elements, and the bottom shape upside down', () => {
    const boxes = boxesOf([line], { page: 'tint', shape: 'band', repeatAtFooter: true, pattern: 'dots' });
    expect(boxes).toMatchObject([
      { kind: 'rect', height: 841.89, fill: teal.paper },
      { kind: 'path', path: 'M0 0H595.28V170.08H0Z', fill: teal.soft, pattern: { colour: teal.strong, opacity: 0.22 } },
      {
        kind: 'path',
        path: 'M0 841.89H595.28V671.81H0Z',
        bounds: { y: expect.closeTo(629.29, 2), height: expect.closeTo(212.6, 2) },
      },
      { kind: 'rect', fill: '#111111' },
    ]);
  });

  it.each([
    [
      { shape: 'wave', tone: 'strong', pattern: 'hex' },
      { fill: teal.strong, pattern: { colour: '#ffffff', opacity: 0.28 } },
    ],
    [
      { shape: 'double', tone: 'soft', pattern: 'hex' },
      { fill: teal.strong, path: 'M0 0H595.28V3.75H0ZM0 7.5H595.28V8.62H0Z' },
    ],
  ] as const)('colours %o', (settings, expected) => {
    const [box] = boxesOf([], settings);
    expect(box).toMatchObject(expected);
    expect(box && 'pattern' in box).toBe(settings.shape !== 'double');
  });

  it('uses the first text as the watermark if the lab has no logo', () => {
    const marked = design([logo, text({ text: 'City' })], { page: 'watermark' });
    expect(layoutLetterhead(marked, { ...context, hasLogo: false }, measure).boxes[0]).toMatchObject({
      kind: 'text',
      text: 'City',
    });
  });

  it('uses the logo as the watermark, as a square if its proportions are unknown', () => {
    expect(boxesOf([text(), logo], { page: 'watermark' })[0]).toMatchObject({
      kind: 'image',
      width: expect.closeTo(267.65, 2),
      height: expect.closeTo(267.65, 2),
      y: expect.closeTo(450 - 267.65 / 2, 2),
      opacity: 0.1,
    });
  });

  it.each([
    ['City', 48],
    // The text is 960 points wide at size 48, but the column has only 535.3 points.
    ['x'.repeat(40), 26.77],
  ])('uses the first text as the watermark, never wider than the report: %s', (words, size) => {
    expect(boxesOf([text({ text: `\n${words}\nbelow` })], { page: 'watermark' })[0]).toMatchObject({
      text: words,
      size: expect.closeTo(size, 2),
      align: 'center',
      colour: teal.strong,
    });
  });

  it('has no watermark if there is nothing to show', () => {
    expect(boxesOf([], { page: 'watermark' })).toEqual([]);
    expect(boxesOf([text({ text: '{lab.phone}' }), text({ text: 'second' })], { page: 'watermark' })).toHaveLength(1);
  });
});

describe('a printed letterhead', () => {
  const paged = design([text({ text: 'Page {page}' })]);
  const frame = (of: LetterheadDesign, space: 'print' | 'blank') =>
    printedLetterheadFrame({ design: of, lab, measure }, space, { printed: 'now', number: 'R1' });

  it('shows the number of each page, and reports that it does', () => {
    const { boxes, printsPageNumber } = frame(paged, 'print');
    expect(boxes(2, 3)).toMatchObject([{ text: 'Page 2' }]);
    expect(printsPageNumber).toBe(true);
    expect(frame(design([text({ text: 'Of {pages}' })]), 'print').printsPageNumber).toBe(false);
  });

  it.each([
    ['on paper that already has a letterhead', paged, 'blank'],
    ['when the design is for preprinted paper', { ...paged, preprinted: true }, 'print'],
  ] as const)('prints nothing %s, and keeps its space', (_, of, space) => {
    const { boxes, printsPageNumber } = frame(of, space);
    expect(boxes(1, 1)).toEqual([]);
    expect(printsPageNumber).toBe(false);
    expect(geometryOfPrinted({ design: of, lab, measure })).toMatchObject({ headerBottom: 100, footerTop: 800 });
    expect(layoutLetterhead(of, context, measure)).toMatchObject({ bodyTop: 100, bodyBottom: 800 });
  });
});
