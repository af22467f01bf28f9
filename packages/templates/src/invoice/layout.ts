// Lays out a patient invoice on A4 pages, ready to be drawn.
import {
  formatAgeSex,
  formatDateTime,
  type LaidOutPage,
  layOutPage,
  type PageBox,
  type PageGeometry,
  type PatientRow,
  plainLetterheadOf,
} from '../page/index.ts';
import { type LayoutOptions, letterheadFrame } from '../report/index.ts';
import type { TextMeasure } from '../text/index.ts';
import { type InvoiceRow, PATIENT_INVOICE_COLUMNS } from './make-invoice-row-builders.ts';
import { type PatientInvoiceLayoutInput, rows } from './rows.ts';

function patientRows({ patientInvoice, patient, timeZone }: PatientInvoiceLayoutInput, printedOn: string): PatientRow[] {
  return [
    ['Name', patient.name, 'Invoice No', patientInvoice.number],
    ['Age / Sex', formatAgeSex(patient), 'Date', formatDateTime(patientInvoice.placedAt, timeZone)],
    ['Phone', patient.phone ?? '', 'Printed On', printedOn],
    ['Doctor', patientInvoice.patientInvoiceDoctorName ?? '', '', ''],
  ];
}

/** Distributes the rows over the bodies of the pages. A row that doesn't fit in the rest of a page moves to a new page. */
function bodies(placing: readonly InvoiceRow[], { bodyTop, invoiceBodyBottom }: PageGeometry): PageBox[][] {
  let body: PageBox[] = [];
  const pages = [body];
  let y = bodyTop;
  for (const { height, draw } of placing) {
    if (y + height > invoiceBodyBottom && y > bodyTop) {
      body = [];
      pages.push(body);
      y = bodyTop;
    }
    body.push(...draw(y));
    y += height;
  }
  return pages;
}

export function layoutPatientInvoice(
  input: PatientInvoiceLayoutInput,
  measure: TextMeasure,
  options: LayoutOptions,
): LaidOutPage[] {
  const printedOn = formatDateTime(input.printedAt, input.timeZone);
  const frame = {
    ...letterheadFrame(options, { printed: printedOn, number: input.patientInvoice.number }),
    letterhead: plainLetterheadOf(input.setup),
    patientRows: patientRows(input, printedOn),
    columns: PATIENT_INVOICE_COLUMNS,
    status: input.state.cancelled ? 'Cancelled' : undefined,
  };
  const pages = bodies(rows(input, measure), frame.geometry);
  return pages.map((body, index) => layOutPage(frame, index + 1, pages.length, body, measure));
}
