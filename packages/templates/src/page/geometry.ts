// The bands of a report or invoice page, from the header's bottom to the footer's top.
import { FOOTER_TOP, MARGIN, PAGE_HEIGHT } from './sizes.ts';

export interface PageGeometry {
  headerBottom: number;
  patientTop: number;
  columnHeadTop: number;
  bodyTop: number;
  /** A report's body ends above its signatories. */
  reportBodyBottom: number;
  signatoryTop: number;
  /** An invoice has none and runs down to the page line. */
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

/** Where the plain letterhead's header ends. */
export const HEADER_BOTTOM = 132;

/** The page under the plain letterhead. */
export const DEFAULT_PAGE_GEOMETRY = pageGeometry(HEADER_BOTTOM, FOOTER_TOP);

/** The page under a designed letterhead, given where the design lets the body run; the page's margins still hold. */
export function geometryForLetterhead(bodyTop: number, bodyBottom: number): PageGeometry {
  return pageGeometry(Math.max(bodyTop, MARGIN), Math.min(bodyBottom, PAGE_HEIGHT - MARGIN));
}
