// Calculates what a letterhead prints on each page of a document, and how much space it leaves for the document's own content.
import type { LabDetails, LetterheadDesign } from '@orvane/contracts';
import { geometryForLetterhead, type LetterheadSpace, PAGE_HEIGHT, type PageGeometry } from '../page/index.ts';
import type { LetterheadBox } from './boxes.ts';
import type { LetterheadMeasure } from './faces.ts';
import { layoutLetterhead } from './layout.ts';

/** The letterhead design used for a kind of document, and the data for its fields. */
export interface PrintedLetterhead {
  design: LetterheadDesign;
  lab: LabDetails | null;
  /** Whether the lab has a logo; true if left out. */
  hasLogo?: boolean;
  measure: LetterheadMeasure;
}

export interface PrintedLetterheadFrame {
  /** The letterhead's boxes for one page. They are drawn behind the document's own content. */
  boxes(page: number, pages: number): LetterheadBox[];
  /** If true, the letterhead shows the page number, and the document doesn't print its own. */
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

/**
 * Returns the positions of the parts of a page, such as the end of the header. They are the same whether the letterhead is drawn
 * or already printed on the paper.
 */
export function geometryOfPrinted({ design }: PrintedLetterhead): PageGeometry {
  return geometryForLetterhead(design.headerHeight, PAGE_HEIGHT - design.footerHeight);
}
