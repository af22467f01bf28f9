// A letterhead design as the pages of a document carry it.
import type { LabDetails, LetterheadDesign } from '@orvane/contracts';
import { geometryForLetterhead, type LetterheadSpace, PAGE_HEIGHT, type PageGeometry } from '../page/index.ts';
import type { LetterheadBox } from './boxes.ts';
import type { LetterheadMeasure } from './faces.ts';
import { layoutLetterhead } from './layout.ts';

/** The design in force for a kind of document, with what fills its fields. */
export interface PrintedLetterhead {
  design: LetterheadDesign;
  lab: LabDetails | null;
  /** True when left out. */
  hasLogo?: boolean;
  measure: LetterheadMeasure;
}

export interface PrintedLetterheadFrame {
  /** What to draw under one page of so many. */
  boxes(page: number, pages: number): LetterheadBox[];
  /** The document then leaves out its own page number. */
  printsPageNumber: boolean;
}

export function printedLetterheadFrame(
  { design, lab, hasLogo, measure }: PrintedLetterhead,
  space: LetterheadSpace,
  { printed, number }: { printed: string; number: string },
): PrintedLetterheadFrame {
  const prints = space === 'print' && !design.preprinted;
  return {
    boxes: (page, pages) =>
      prints ? layoutLetterhead(design, { lab, hasLogo, page, pages, printed, number }, measure).boxes : [],
    printsPageNumber: prints && design.elements.some(element => element.kind === 'text' && element.text.includes('{page}')),
  };
}

/** Paper that carries its letterhead keeps the same space free as a printed one takes. */
export function geometryOfPrinted({ design }: PrintedLetterhead): PageGeometry {
  return geometryForLetterhead(design.headerHeight, PAGE_HEIGHT - design.footerHeight);
}
