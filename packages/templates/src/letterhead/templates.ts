// The templates for new letterheads. They contain fields such as `{lab.name}` instead of a lab's own details, so that every lab
// can use them.
import { LETTERHEAD_COLOUR_SETS, LETTERHEAD_LOGO, type LetterheadDesign, type LetterheadElement } from '@orvane/contracts';
import { PAGE_HEIGHT } from '../page/index.ts';
import { letterheadLineHeight } from './faces.ts';
import { PX } from './shapes.ts';

export type LetterheadTemplate = 'band' | 'centre' | 'side';

const INK = '#161b1d';
const GREY = '#555e62';
const RULE = '#c9cfcc';
const { label: _, ...TEAL_SET } = LETTERHEAD_COLOUR_SETS.teal;
const TEAL = TEAL_SET.strong;

const DISCLAIMER = 'Results relate only to the sample tested.\nNot valid for medico-legal use.';
const ADDRESS = '{lab.address}\n{lab.phone} · {lab.email}';

/** The height of a text as typed, if none of its lines wraps. */
export const letterheadTextHeight = (text: string, size: number): number =>
  text.split('\n').length * letterheadLineHeight(size) + 2;

type TextElement = Extract<LetterheadElement, { kind: 'text' }>;
type Unnamed = LetterheadElement extends infer Element
  ? Element extends LetterheadElement
    ? Omit<Element, 'id'>
    : never
  : never;

// The positions and sizes below are pixels on a page 794 pixels wide. `PX` converts them to points, the unit of letterhead
// designs.

const box = (x: number, y: number, w: number, h: number): Unnamed => ({
  kind: 'box',
  x: x * PX,
  y: y * PX,
  w: w * PX,
  h: h * PX,
  locked: false,
  fill: TEAL,
  radius: 0,
});

const logo = (x: number, y: number, side: number): Unnamed => ({
  kind: 'picture',
  x: x * PX,
  y: y * PX,
  w: side * PX,
  h: side * PX,
  locked: false,
  assetId: LETTERHEAD_LOGO,
  ratio: 1,
  opacity: 1,
});

const line = (x: number, y: number, w: number, thickness: number, colour = RULE): Unnamed => ({
  kind: 'line',
  x: x * PX,
  y: y * PX,
  w: w * PX,
  h: thickness * PX,
  locked: false,
  colour,
  thickness: thickness * PX,
});

type Style = Partial<Pick<TextElement, 'font' | 'bold' | 'align' | 'colour'>>;

const text = (x: number, y: number, w: number, words: string, size: number, style: Style): Unnamed => ({
  kind: 'text',
  x: x * PX,
  y: y * PX,
  w: w * PX,
  h: letterheadTextHeight(words, size * PX),
  locked: false,
  text: words,
  font: 'sans',
  size: size * PX,
  bold: false,
  italic: false,
  align: 'left',
  colour: INK,
  ...style,
});

interface Layout {
  header: number;
  footer: number;
  /** The elements from back to front. */
  elements: Unnamed[];
}

const LAYOUTS: Record<LetterheadTemplate, () => Layout> = {
  band: () => ({
    header: 140,
    footer: 80,
    elements: [
      box(0, 0, 794, 10),
      logo(40, 32, 76),
      text(132, 34, 360, '{lab.name}', 26, { bold: true }),
      text(494, 36, 260, `${ADDRESS}\n{lab.registration}`, 11.5, { align: 'right', colour: GREY }),
      line(40, 126, 714, 1.5),
      line(40, 1056, 714, 1),
      text(40, 1066, 470, DISCLAIMER, 10, { colour: GREY }),
      text(554, 1066, 200, 'Page {page} of {pages}\nPrinted {printed}', 10, { align: 'right', colour: GREY }),
    ],
  }),
  centre: () => ({
    header: 204,
    footer: 80,
    elements: [
      logo(359, 26, 76),
      text(147, 108, 500, '{lab.name}', 26, { font: 'serif', bold: true, align: 'center' }),
      text(72, 144, 650, ADDRESS, 11.5, { align: 'center', colour: GREY }),
      line(40, 194, 714, 1.5, TEAL),
      line(40, 1056, 714, 1),
      text(97, 1066, 600, `${DISCLAIMER}\nPage {page} of {pages} · Printed {printed}`, 10, { align: 'center', colour: GREY }),
    ],
  }),
  side: () => ({
    header: 128,
    footer: 72,
    elements: [
      box(0, 0, 18, PAGE_HEIGHT / PX),
      logo(44, 30, 64),
      text(122, 30, 360, '{lab.name}', 24, { bold: true }),
      text(494, 32, 260, ADDRESS, 11.5, { align: 'right', colour: GREY }),
      line(44, 112, 710, 1.5),
      text(44, 1064, 470, DISCLAIMER, 10, { colour: GREY }),
      text(554, 1064, 200, 'Page {page} of {pages}', 10, { align: 'right', colour: GREY }),
    ],
  }),
};

/** Makes a new design from a template. An unknown name gives the template `band`. */
export function letterheadTemplate(name: string): LetterheadDesign {
  const { header, footer, elements } = (name === 'centre' || name === 'side' ? LAYOUTS[name] : LAYOUTS.band)();
  return {
    headerHeight: header * PX,
    footerHeight: footer * PX,
    preprinted: false,
    background: {
      colours: { set: 'teal', ...TEAL_SET },
      page: 'none',
      watermarkPercent: 6,
      shape: 'none',
      depth: 14,
      tone: 'soft',
      pattern: 'none',
      repeatAtFooter: false,
    },
    // Ids must not look like "el-1", since the letterhead editor gives such ids to new elements.
    elements: elements.map((element, place) => ({ ...element, id: `${element.kind}-${place + 1}` })),
  };
}
