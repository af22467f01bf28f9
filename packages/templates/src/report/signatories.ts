// Draws the names and signatures of the people who sign a department's reports. They stand side by side at the bottom of each
// page of that department.
import type { PatientInvoiceReportSignatoryCopy } from '@orvane/contracts';
import {
  CONTENT_RIGHT,
  CONTENT_WIDTH,
  FONT_SIZE,
  lines,
  type PageBox,
  type PageGeometry,
  SMALL_FONT_SIZE,
  text,
} from '../page/index.ts';
import { fitLine, type TextMeasure, wrapText } from '../text/index.ts';

export const SIGNATURE_HEIGHT = 24;
export const MAX_PATIENT_INVOICE_REPORT_SIGNATORY_WIDTH = 170;

/** The space to the left and right of each signatory's column, in points. */
const PADDING = 4;
const QUALIFICATION_LINES = 2;

export function patientInvoiceReportSignatories(
  signatories: readonly PatientInvoiceReportSignatoryCopy[],
  measure: TextMeasure,
  { signatoryTop, pageLineTextTop }: PageGeometry,
): PageBox[] {
  const column = Math.min(MAX_PATIENT_INVOICE_REPORT_SIGNATORY_WIDTH, CONTENT_WIDTH / signatories.length);
  const width = column - 2 * PADDING;
  const nameTop = signatoryTop + SIGNATURE_HEIGHT + 2;
  const qualificationsTop = nameTop + measure.lineHeight('bold', FONT_SIZE);
  return signatories.flatMap(({ name, qualifications, signatureAssetId }, index) => {
    const x = CONTENT_RIGHT - (signatories.length - index) * column + PADDING;
    const qualified = wrapText(qualifications ?? '', width, 'regular', SMALL_FONT_SIZE, measure).slice(0, QUALIFICATION_LINES);
    const marks: PageBox[] = [
      text(x, nameTop, width, fitLine(name, width, 'bold', FONT_SIZE, measure), 'bold', FONT_SIZE, 'center'),
      ...lines(qualified, x, qualificationsTop, width, 'regular', SMALL_FONT_SIZE, measure, 'center', pageLineTextTop),
    ];
    if (!signatureAssetId) return marks;
    return [{ kind: 'image', x, y: signatoryTop, width, height: SIGNATURE_HEIGHT, assetId: signatureAssetId }, ...marks];
  });
}
