// Lays a letterhead design out on the page. The PDF and the designer's preview both draw what comes out here.
import type { LetterheadDesign, LetterheadElement } from '@orvane/contracts';
import { PAGE_HEIGHT } from '../page/index.ts';
import { background, REPORT_LEFT, REPORT_RIGHT } from './background.ts';
import type { LetterheadBox } from './boxes.ts';
import { type LetterheadFont, type LetterheadMeasure, letterheadLineHeight, wrapLetterheadText } from './faces.ts';
import { fillLetterheadFields, type LetterheadContext } from './fields.ts';
import { PX } from './shapes.ts';

/** A box narrower than this is a stripe down the side, and may run past the report's text. */
export const STRIPE = 40 * PX;

/** How far an element may reach into the report's body before it counts as lying over it. */
const TOUCH = 2;

export interface LaidOutLetterhead {
  /** In drawing order; empty for paper that carries its letterhead already. */
  boxes: LetterheadBox[];
  /** Where the document's own content may run. */
  bodyTop: number;
  bodyBottom: number;
  /** The ids of the elements that lie over the report's text. */
  overReport: string[];
}

type TextElement = Extract<LetterheadElement, { kind: 'text' }>;

const fontOf = ({ font, bold, italic }: TextElement): LetterheadFont => ({ family: font, bold, italic });

/** With `fields: 'show'` texts stand as they were typed, braces and all, for editing. */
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
  const font = fontOf(element);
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
 * How far down an element reaches. A text counts the lines it takes as typed or filled, whichever are more, so that the
 * designer, which shows both, never changes the height under the pointer.
 */
export function letterheadElementHeight(
  element: LetterheadElement,
  context: LetterheadContext,
  measure: LetterheadMeasure,
): number {
  if (element.kind !== 'text') return element.h;
  const linesOf = (words: string) => wrapLetterheadText(words, element.w, fontOf(element), element.size, measure).length;
  const lines = Math.max(linesOf(element.text), linesOf(fillLetterheadFields(element.text, context)));
  return Math.max(element.h, lines * letterheadLineHeight(element.size) + 2);
}

/** Whether an element that is `height` high lies over the report's column. */
export function isOverReport(element: LetterheadElement, height: number, bodyTop: number, bodyBottom: number): boolean {
  if (element.kind === 'box' && element.w < STRIPE) return false;
  const reachesDown = element.y + height > bodyTop + TOUCH && element.y < bodyBottom - TOUCH;
  return reachesDown && element.x + element.w > REPORT_LEFT && element.x < REPORT_RIGHT;
}
