// Reads the lists of invoices, all from this computer's own database.
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { isPartOfName, spellAsTyped } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { findByDayNumber } from './typed-day-number.ts';

export type InvoiceReads = Pick<Bridge, 'workInvoiceList' | 'openWorkInvoices' | 'findPatientInvoice'>;

/** An invoice that a search found: its id, and its date in the lab's time zone. */
export type PatientInvoiceHit = Awaited<ReturnType<Bridge['findPatientInvoice']>>[number];

/**
 * Puts the unfinished invoices of earlier days (`band`) before the invoices of one day (`page`). If an invoice is in both lists,
 * only the version in `page` is kept.
 */
export function withBand(page: readonly WorkInvoiceLine[], band: readonly WorkInvoiceLine[]): WorkInvoiceLine[] {
  const onPage = new Set(page.map(({ patientInvoiceId }) => patientInvoiceId));
  return [...band.filter(({ patientInvoiceId }) => !onPage.has(patientInvoiceId)), ...page];
}

/** Loads the invoices of the given day. If `day` is null, loads today's invoices and the unfinished ones of earlier days. */
export async function readDayOrCurrentWork(api: InvoiceReads, day: string | null): Promise<WorkInvoicePage> {
  if (day !== null) return api.workInvoiceList(day);
  // Requests both lists at the same time. The back end handles requests in order, so the screen's other requests could otherwise
  // delay the second one.
  const [page, band] = await Promise.all([api.workInvoiceList(), api.openWorkInvoices()]);
  return { ...page, lines: withBand(page.lines, band) };
}

/**
 * Finds invoices of any day by invoice number, or by the patient's phone number or name. `hasMore` says whether others match too.
 */
export async function searchInvoices(api: InvoiceReads, query: string) {
  const hits = await api.findPatientInvoice(query);
  return { lines: await readLines(api, hits), hasMore: hits.at(-1)?.hasMore ?? false };
}

/**
 * Adds the invoices of `lines` that match a search to its results (`found`). `findPatientInvoice` returns only the newest 20
 * invoices. After a year, these may all be finished, although an older one still waits.
 */
export function withMatchingWork(found: readonly WorkInvoiceLine[], lines: readonly WorkInvoiceLine[], query: string) {
  const hasLetter = /\p{L}/u.test(query);
  const spell = spellAsTyped(query);
  const isMatch = (line: WorkInvoiceLine) =>
    findByDayNumber(query, [line]).length > 0 || (hasLetter && isPartOfName(query, [spell(line.patient.name)]));
  return withBand(found, lines.filter(isMatch));
}

/** Loads the list rows of the given invoices, with one request for each day on which they were placed. */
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

/** Loads one invoice. `day` is the invoice's date in the lab's time zone. Returns null if that day has no such invoice. */
export async function readLine(api: InvoiceReads, patientInvoiceId: string, day: string): Promise<WorkInvoiceLine | null> {
  const { lines } = await api.workInvoiceList(day, [patientInvoiceId]);
  return lines.find(line => line.patientInvoiceId === patientInvoiceId) ?? null;
}

/** Finds the date of an invoice, in the lab's time zone. Returns null if this computer doesn't have the invoice. */
export async function findDay(api: InvoiceReads, { id, number }: { id: string; number: string }): Promise<string | null> {
  const hits = await api.findPatientInvoice(number);
  return hits.find(({ patientInvoiceId }) => patientInvoiceId === id)?.labBusinessDay ?? null;
}
