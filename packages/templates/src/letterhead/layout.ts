// Lays out a letterhead design on the page. The PDF and the preview in the letterhead editor both draw the result.
import type { LetterheadDesign, LetterheadElement } from '@orvane/contracts';
import { PAGE_HEIGHT } from '../page/index.ts';
import { background, REPORT_LEFT, REPORT_RIGHT } from './background.ts';
import type { LetterheadBox } from './boxes.ts';
import { type LetterheadFont, type LetterheadMeasure, letterheadLineHeight, wrapLetterheadText } from './faces.ts';
import { fillLetterheadFields, type LetterheadContext } from './fields.ts';
import { PX } from './shapes.ts';

/**
 * In a letterhead, a box narrower than this counts as a stripe. The letterhead editor doesn't warn if a stripe overlaps the
 * report's text.
 */
export const STRIPE = 40 * PX;

/** How far, in points, an element may reach into the report's body before the element counts as overlapping the body. */
const TOUCH = 2;

export interface LaidOutLetterhead {
  /** The boxes in drawing order; empty if the paper already has a letterhead printed on it. */
  boxes: LetterheadBox[];
  /** The top and bottom of the area between the letterhead's header and footer, in points from the top of the page. */
  bodyTop: number;
  bodyBottom: number;
  /** The ids of the elements that overlap the report's text. */
  overReport: string[];
}

type TextElement = Extract<LetterheadElement, { kind: 'text' }>;

const fontOfElement = ({ font, bold, italic }: TextElement): LetterheadFont => ({ family: font, bold, italic });

/**
 * Lays out a letterhead. With `fields: 'show'`, texts keep their fields as typed, such as `{lab.name}`, so that they can be
 * edited.
 */
export function layoutLetterhead(
  design: LetterheadDesign,
  context: LetterheadContext,
  measure: LetterheadMeasure,
  { fields = 'fill' }: { fields?: 'fill' | 'show' } = {},
): LaidOutLetterhead {
  const bodyTop = design.headerHeight;
  const bodyBottom = PAGE_HEIGHT - design.footerHeight;
  const overReport = design.elements
    .filter(element => isOverReport(element, letterheadElementHeight(element, context, measure), bodyTop, bodyBottom))
    .map(({ id }) => id);
  if (design.preprinted) return { boxes: [], bodyTop, bodyBottom, overReport };

  const wordsOf = ({ text }: TextElement) => (fields === 'fill' ? fillLetterheadFields(text, context) : text);
  const boxes = [
    ...background(design, bodyTop, bodyBottom, context, measure),
    ...design.elements.flatMap(element =>
      element.kind === 'text' ? textLines(element, wordsOf(element), measure) : [shapeOrPicture(element)],
    ),
  ];
  return { boxes, bodyTop, bodyBottom, overReport };
}

function textLines(element: TextElement, words: string, measure: LetterheadMeasure): LetterheadBox[] {
  const { x, y, w: width, size, align, colour } = element;
  const font = fontOfElement(element);
  return wrapLetterheadText(words, width, font, size, measure).map((text, line) => ({
    kind: 'text',
    x,
    y: y + line * letterheadLineHeight(size),
    width,
    text,
    font,
    size,
    align,
    colour,
  }));
}

function shapeOrPicture(element: Exclude<LetterheadElement, TextElement>): LetterheadBox {
  const { x, y, w: width, h: height } = element;
  switch (element.kind) {
    case 'picture':
      return { kind: 'image', x, y, width, height, assetId: element.assetId, opacity: element.opacity };
    case 'box':
      return { kind: 'rect', x, y, width, height, fill: element.fill, radius: element.radius, opacity: 1 };
    case 'line':
      return { kind: 'rect', x, y, width, height: element.thickness, fill: element.colour, radius: 0, opacity: 1 };
  }
}

/**
 * Returns the height that an element needs. The letterhead editor shows a text both as typed and with its fields filled in, so
 * the longer version decides.
 */
export function letterheadElementHeight(
  element: LetterheadElement,
  context: LetterheadContext,
  measure: LetterheadMeasure,
): number {
  if (element.kind !== 'text') return element.h;
  const linesOf = (words: string) => wrapLetterheadText(words, element.w, fontOfElement(element), element.size, measure).length;
  const lines = Math.max(linesOf(element.text), linesOf(fillLetterheadFields(element.text, context)));
  return Math.max(element.h, lines * letterheadLineHeight(element.size) + 2);
}

/** Whether an element of the given height overlaps the report's text. Always false for a box narrower than `STRIPE`. */
export function isOverReport(element: LetterheadElement, height: number, bodyTop: number, bodyBottom: number): boolean {
  if (element.kind === 'box' && element.w < STRIPE) return false;
  const reachesDown = element.y + height > bodyTop + TOUCH && element.y < bodyBottom - TOUCH;
  return reachesDown && element.x + element.w > REPORT_LEFT && element.x < REPORT_RIGHT;
}
