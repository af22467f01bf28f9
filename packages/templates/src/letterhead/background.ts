// Draws the background of a letterhead: a tint or a watermark, and a shape along the page's edges.
import { LETTERHEAD_LOGO, type LetterheadBackground, type LetterheadDesign, mmToPt } from '@orvane/contracts';
import { PAGE_HEIGHT, PAGE_WIDTH } from '../page/index.ts';
import type { LetterheadBox, LetterheadPathBox } from './boxes.ts';
import { type LetterheadFont, type LetterheadMeasure, letterheadLineHeight } from './faces.ts';
import { fillLetterheadFields, type LetterheadContext } from './fields.ts';
import { letterheadPatternTile, letterheadShapePath, PX } from './shapes.ts';

/**
 * The left and right edge of the area that the letterhead editor reserves for the report's text. The text itself is slightly
 * narrower.
 */
export const REPORT_LEFT = 40 * PX;
export const REPORT_RIGHT = 754 * PX;
const REPORT_WIDTH = REPORT_RIGHT - REPORT_LEFT;

export const WATERMARK_SIZE = 48;
const WATERMARK_FONT: LetterheadFont = { family: 'sans', bold: true, italic: false };

/**
 * The `bounds` of a shape are 25% taller than the shape, so that they contain the control points of the curve in the shape
 * "wave".
 */
const SHAPE_REACH = 1.25;

export function background(
  design: LetterheadDesign,
  bodyTop: number,
  bodyBottom: number,
  context: LetterheadContext,
  measure: LetterheadMeasure,
): LetterheadBox[] {
  const { page, colours, repeatAtFooter } = design.background;
  const boxes: LetterheadBox[] = [];
  if (page === 'tint') {
    boxes.push({ kind: 'rect', x: 0, y: 0, width: PAGE_WIDTH, height: PAGE_HEIGHT, fill: colours.paper, radius: 0, opacity: 1 });
  }
  boxes.push(...shapeAt('top', design.background));
  if (repeatAtFooter) boxes.push(...shapeAt('bottom', design.background));
  if (page === 'watermark') boxes.push(...watermark(design, (bodyTop + bodyBottom) / 2, context, measure));
  return boxes;
}

function shapeAt(edge: 'top' | 'bottom', { shape, depth, tone, pattern, colours }: LetterheadBackground): LetterheadPathBox[] {
  if (shape === 'none') return [];
  const points = mmToPt(depth);
  const height = SHAPE_REACH * points;
  const box: LetterheadPathBox = {
    kind: 'path',
    path: letterheadShapePath(shape, points, edge),
    bounds: { x: 0, y: edge === 'top' ? 0 : PAGE_HEIGHT - height, width: PAGE_WIDTH, height },
    fill: tone === 'strong' || shape === 'double' ? colours.strong : colours.soft,
    opacity: 1,
  };
  if (pattern === 'none' || shape === 'double') return [box];
  const ink = tone === 'strong' ? { colour: '#ffffff', opacity: 0.28 } : { colour: colours.strong, opacity: 0.22 };
  return [{ ...box, pattern: { tile: letterheadPatternTile(pattern), ...ink } }];
}

/** The watermark: the lab's logo if the design contains it, and otherwise the first line of the design's first text. */
function watermark(
  { elements, background: { colours, watermarkPercent } }: LetterheadDesign,
  middle: number,
  context: LetterheadContext,
  measure: LetterheadMeasure,
): LetterheadBox[] {
  const opacity = watermarkPercent / 100;
  const logo = elements.find(element => element.kind === 'picture' && element.assetId === LETTERHEAD_LOGO);
  if (logo?.kind === 'picture' && context.hasLogo !== false) {
    const width = REPORT_WIDTH / 2;
    const height = width * (logo.ratio || 1);
    return [
      { kind: 'image', x: (PAGE_WIDTH - width) / 2, y: middle - height / 2, width, height, assetId: LETTERHEAD_LOGO, opacity },
    ];
  }

  const words = elements.find(element => element.kind === 'text');
  if (words?.kind !== 'text') return [];
  const text = fillLetterheadFields(words.text, context)
    .split('\n')
    .find(line => line.trim() !== '');
  if (text === undefined) return [];
  const width = measure.textWidth(text, WATERMARK_FONT, WATERMARK_SIZE);
  const size = width > REPORT_WIDTH ? (WATERMARK_SIZE * REPORT_WIDTH) / width : WATERMARK_SIZE;
  return [
    {
      kind: 'text',
      x: REPORT_LEFT,
      y: middle - letterheadLineHeight(size) / 2,
      width: REPORT_WIDTH,
      text,
      font: WATERMARK_FONT,
      size,
      align: 'center',
      colour: colours.strong,
      opacity,
    },
  ];
}
