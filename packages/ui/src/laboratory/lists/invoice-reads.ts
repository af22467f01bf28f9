// What the lists of invoices read, all of it from this computer's own records.
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { withBand } from './lab-board.ts';

export type InvoiceReads = Pick<Bridge, 'workInvoiceList' | 'openWorkInvoices' | 'findPatientInvoice'>;

/** An invoice and its lab day. */
export type PatientInvoiceHit = Awaited<ReturnType<Bridge['findPatientInvoice']>>[number];

/** The invoices of an earlier day, or those of today with what earlier days left unfinished. */
export async function readDay(api: InvoiceReads, day: string | null): Promise<WorkInvoicePage> {
  if (day !== null) return api.workInvoiceList(day);
  // Asked together, before whatever else the screen reads.
  const [page, band] = await Promise.all([api.workInvoiceList(), api.openWorkInvoices()]);
  return { ...page, lines: withBand(page.lines, band) };
}

/** The invoices of any day that a number, a phone or a name finds, in the order in which they were found. */
export const findLines = async (api: InvoiceReads, query: string) => readLines(api, await api.findPatientInvoice(query));

/** Invoices whose days are known. */
export async function readLines(api: InvoiceReads, hits: readonly PatientInvoiceHit[]): Promise<WorkInvoiceLine[]> {
  const idsByDay = Map.groupBy(hits, ({ labBusinessDay }) => labBusinessDay);
  const pages = await Promise.all(
    [...idsByDay].map(([day, ofDay]) =>
      api.workInvoiceList(
        day,
        ofDay.map(({ patientInvoiceId }) => patientInvoiceId),
      ),
    ),
  );
  const found = new Map(pages.flatMap(({ lines }) => lines.map(line => [line.patientInvoiceId, line])));
  return hits.flatMap(({ patientInvoiceId }) => found.get(patientInvoiceId) ?? []);
}

/** One invoice of a day that is known. */
export async function readLine(api: InvoiceReads, patientInvoiceId: string, day: string): Promise<WorkInvoiceLine | null> {
  const { lines } = await api.workInvoiceList(day, [patientInvoiceId]);
  return lines.find(line => line.patientInvoiceId === patientInvoiceId) ?? null;
}

/** The day of an invoice that a link names; null when this computer does not hold it. */
export async function findDay(api: InvoiceReads, { id, number }: { id: string; number: string }): Promise<string | null> {
  const hits = await api.findPatientInvoice(number);
  return hits.find(({ patientInvoiceId }) => patientInvoiceId === id)?.labBusinessDay ?? null;
}
