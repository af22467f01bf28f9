// A day number typed into the search over a list of invoices. Day numbers begin anew each day, and the search finds those of all
// days: Enter opens that of the day shown, though a filter hides it, and never another day's.
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate, readDayNumber } from '@orvane/domain';

/** "R1-003", or its last part alone; more digits may be those of a phone. */
export const isDayNumber = (typed: string): boolean => readDayNumber(typed) !== null || /^\d{1,3}$/.test(typed);

type Numbered = { dayNumber: string };

/** All that a typed day number can mean, with its counter's code or without. */
export function numberedBy<Row extends Numbered>(typed: string, rows: readonly Row[]): Row[] {
  const text = typed.trim();
  const wanted = readDayNumber(text) ?? (/^\d+$/.test(text) ? { code: null, sequence: Number(text) } : null);
  if (!wanted) return [];
  return rows.filter(({ dayNumber }) => {
    const read = readDayNumber(dayNumber);
    return read?.sequence === wanted.sequence && (wanted.code === null || read.code === wanted.code);
  });
}

/** Of one day's invoices the one that is meant; undefined when it is none of them, or could be several. */
export function namedBy<Invoice extends Numbered>(typed: string, ofDay: readonly Invoice[]): Invoice | undefined {
  const named = numberedBy(typed, ofDay);
  return named.length === 1 ? named[0] : undefined;
}

/** The same of the invoices of the page's own day that the screen is for. */
export function lineNamedBy(
  typed: string,
  page: WorkInvoicePage | null,
  isFor: (line: WorkInvoiceLine) => boolean = () => true,
): WorkInvoiceLine | undefined {
  if (!page) return undefined;
  // The day last, which takes the longest to tell.
  const ofDay = numberedBy(typed, page.lines).filter(
    ({ placedAt }) => calendarDate(placedAt, page.timeZone) === page.labBusinessDay,
  );
  const named = namedBy(typed, ofDay);
  return named && isFor(named) ? named : undefined;
}
