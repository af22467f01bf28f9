// Edits the elements of a design. Each function returns a new design, so that the old one can stay in the undo history. If
// nothing changes, it returns the same object.
import { LETTERHEAD_LOGO, type LetterheadDesign, type LetterheadElement } from '@orvane/contracts';
import { letterheadTextHeight, PAGE_HEIGHT, PAGE_WIDTH, PX } from '@orvane/templates';

export type TextElement = Extract<LetterheadElement, { kind: 'text' }>;

const INK = '#161b1d';
const MUTED = '#555e62';

/** The distance between the page's left edge and a text that is added to the letterhead's header, in pixels. */
const TEXT_LEFT = 297;

interface NewText {
  text: string;
  size: number;
  /** The width of the text in pixels, on an A4 page that is 794 pixels wide. */
  w: number;
  bold?: boolean;
  colour?: string;
}

/** The texts that can be added to the header of a letterhead. */
const HEADER_TEXTS = {
  heading: { text: 'Heading', size: 22, bold: true, w: 280 },
  text: { text: 'Your text', size: 13, w: 200 },
  'lab.name': { text: '{lab.name}', size: 18, bold: true, w: 320 },
  'lab.address': { text: '{lab.address}', size: 11.5, w: 240, colour: MUTED },
  'lab.phone': { text: '{lab.phone}', size: 11.5, w: 200, colour: MUTED },
  'lab.email': { text: '{lab.email}', size: 11.5, w: 200, colour: MUTED },
  'lab.registration': { text: '{lab.registration}', size: 11.5, w: 200, colour: MUTED },
  malayalam: { text: 'Type the name in Malayalam', size: 15, bold: true, w: 300, colour: '#0b6b6b' },
} satisfies Record<string, NewText>;

/**
 * The texts that can be added near the footer. `below` is the distance from the footer's upper edge in pixels, and is negative
 * above it.
 */
const FOOTER_TEXTS = {
  stamp: { text: `${'_'.repeat(22)}\nStamp and signature`, align: 'center', below: -70 },
  page: { text: 'Page {page} of {pages}', align: 'right', below: 14 },
  printed: { text: 'Printed {printed}', align: 'right', below: 14 },
  number: { text: 'Report no. {number}', align: 'right', below: 14 },
} as const;

type HeaderText = keyof typeof HEADER_TEXTS;
type FooterText = keyof typeof FOOTER_TEXTS;
export type NewElementKind = HeaderText | FooterText | 'line' | 'box' | 'logo';

const isHeaderText = (kind: NewElementKind): kind is HeaderText => Object.hasOwn(HEADER_TEXTS, kind);

export function nextElementId({ elements }: LetterheadDesign): string {
  const numbers = elements.map(({ id }) => Number(/^el-(\d+)$/.exec(id)?.[1] ?? 0));
  return `el-${Math.max(0, ...numbers) + 1}`;
}

/** Creates an element with an unused id, but doesn't add it to the design yet. */
export function newElement(design: LetterheadDesign, kind: NewElementKind): LetterheadElement {
  const base = { id: nextElementId(design), locked: false };
  const header = design.headerHeight / PX;
  switch (kind) {
    case 'line': {
      const thickness = 1.5 * PX;
      const y = Math.max(20, header - 10) * PX;
      return { ...base, kind, x: 40 * PX, y, w: 714 * PX, h: thickness, colour: '#c9cfcc', thickness };
    }
    case 'box':
      return { ...base, kind, x: 594 * PX, y: 30 * PX, w: 160 * PX, h: 60 * PX, fill: '#e3f1f0', radius: 6 * PX };
    case 'logo':
      return newPicture(design, LETTERHEAD_LOGO, 1);
  }
  const plain = { ...base, kind: 'text', font: 'sans', italic: false } as const;
  if (isHeaderText(kind)) {
    const { text, size, w, bold = false, colour = INK }: NewText = HEADER_TEXTS[kind];
    const y = Math.max(16, header / 2 - 10) * PX;
    const h = letterheadTextHeight(text, size);
    return { ...plain, x: TEXT_LEFT * PX, y, w: w * PX, h, text, size, bold, align: 'left', colour };
  }
  const { text, align, below } = FOOTER_TEXTS[kind];
  const size = 10;
  const h = letterheadTextHeight(text, size);
  // Keeps the new text on the paper even if the page has no footer. If the text contains `{page}`, it must be visible, because
  // the document then prints no other page number.
  const y = Math.min(PAGE_HEIGHT - design.footerHeight + below * PX, PAGE_HEIGHT - h);
  return { ...plain, x: 554 * PX, y, w: 200 * PX, h, text, size, bold: false, align, colour: MUTED };
}

/** `ratio` is the picture's height divided by its width, or 0 if it is unknown. */
export function newPicture(design: LetterheadDesign, assetId: string, ratio: number): LetterheadElement {
  const w = 76 * PX;
  const place = { x: 40 * PX, y: 30 * PX, w, h: w * (ratio || 1) };
  return { id: nextElementId(design), locked: false, kind: 'picture', ...place, assetId, ratio, opacity: 1 };
}

const withElements = (design: LetterheadDesign, elements: LetterheadElement[]): LetterheadDesign => ({ ...design, elements });

const find = ({ elements }: LetterheadDesign, id: string) => elements.find(element => element.id === id);

/** Adds the element on top of all others. */
export const addElement = (design: LetterheadDesign, el: LetterheadElement): LetterheadDesign =>
  withElements(design, [...design.elements, el]);

export function removeElement(design: LetterheadDesign, id: string): LetterheadDesign {
  const kept = design.elements.filter(element => element.id !== id);
  return kept.length === design.elements.length ? design : withElements(design, kept);
}

export function replaceElement(design: LetterheadDesign, el: LetterheadElement): LetterheadDesign {
  const old = find(design, el.id);
  if (!old || old === el) return design;
  return withElements(
    design,
    design.elements.map(element => (element === old ? el : element)),
  );
}

/**
 * The changes to an element. They can contain fields of any kind of element; those that this element doesn't have are ignored.
 */
type Fields<Element> = Element extends LetterheadElement ? Partial<Omit<Element, 'id' | 'kind'>> : never;
export type ElementPatch = Fields<LetterheadElement>;

export function updateElement(design: LetterheadDesign, id: string, patch: ElementPatch): LetterheadDesign {
  const old = find(design, id);
  if (!old) return design;
  const known = Object.entries(patch).filter(([field, value]) => field in old && value !== undefined);
  if (known.every(([field, value]) => Object.entries(old).some(([name, was]) => name === field && was === value))) return design;
  const patched: LetterheadElement = { ...old, ...Object.fromEntries(known) };
  return replaceElement(design, fitted(patched, old, patch));
}

/** Adjusts the height after a change: a text is as high as its lines, and a picture keeps its proportions. */
function fitted(el: LetterheadElement, old: LetterheadElement, patch: ElementPatch): LetterheadElement {
  if (el.kind === 'text' && old.kind === 'text' && (el.text !== old.text || el.size !== old.size)) {
    return { ...el, h: letterheadTextHeight(el.text, el.size) };
  }
  if (el.kind === 'picture' && el.ratio > 0 && el.w !== old.w && patch.h === undefined) return { ...el, h: el.w * el.ratio };
  return el;
}

export function duplicateElement(design: LetterheadDesign, id: string): LetterheadDesign {
  const old = find(design, id);
  if (!old) return design;
  const moved = { x: old.x + 12 * PX, y: old.y + 12 * PX };
  return addElement(design, { ...old, ...moved, id: nextElementId(design), locked: false });
}

export function moveLayer(design: LetterheadDesign, id: string, to: 'front' | 'back'): LetterheadDesign {
  const el = find(design, id);
  if (!el || design.elements.at(to === 'front' ? -1 : 0) === el) return design;
  const others = design.elements.filter(element => element !== el);
  return withElements(design, to === 'front' ? [...others, el] : [el, ...others]);
}

export function centreOnPage(design: LetterheadDesign, id: string): LetterheadDesign {
  const el = find(design, id);
  if (!el || el.locked) return design;
  const x = (PAGE_WIDTH - el.w) / 2;
  return x === el.x ? design : replaceElement(design, { ...el, x });
}

export function nudge(design: LetterheadDesign, id: string, dx: number, dy: number): LetterheadDesign {
  const el = find(design, id);
  if (!el || el.locked) return design;
  return replaceElement(design, { ...el, x: el.x + dx, y: el.y + dy });
}
