// The vertical positions of the areas on a report or invoice page, in points from the page's top.
import { FOOTER_TOP, MARGIN, PAGE_HEIGHT } from './sizes.ts';

export interface PageGeometry {
  headerBottom: number;
  patientTop: number;
  columnHeadTop: number;
  bodyTop: number;
  /** Where the body of a report ends, just above the signatories. */
  reportBodyBottom: number;
  signatoryTop: number;
  /**
   * Where the body of an invoice ends. An invoice has no signatories, so its body extends down to the line of the page number.
   */
  invoiceBodyBottom: number;
  pageLineTop: number;
  pageLineTextTop: number;
  footerTop: number;
}

export function pageGeometry(headerBottom: number, footerTop: number): PageGeometry {
  const patientTop = headerBottom + 6;
  const columnHeadTop = patientTop + 70;
  const pageLineTop = footerTop - 16;
  const signatoryTop = pageLineTop - 56;
  return {
    headerBottom,
    patientTop,
    columnHeadTop,
    bodyTop: columnHeadTop + 24,
    reportBodyBottom: signatoryTop - 6,
    signatoryTop,
    invoiceBodyBottom: pageLineTop - 6,
    pageLineTop,
    pageLineTextTop: pageLineTop + 3,
    footerTop,
  };
}

/** Where the header of the plain letterhead ends. */
export const HEADER_BOTTOM = 132;

/** The layout of a page with the plain letterhead. */
export const DEFAULT_PAGE_GEOMETRY = pageGeometry(HEADER_BOTTOM, FOOTER_TOP);

/**
 * The layout of a page with a designed letterhead. The design sets where the body begins and ends, but not beyond the page's
 * margins.
 */
export function geometryForLetterhead(bodyTop: number, bodyBottom: number): PageGeometry {
  return pageGeometry(Math.max(bodyTop, MARGIN), Math.min(bodyBottom, PAGE_HEIGHT - MARGIN));
}
