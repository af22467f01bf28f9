// Which records of the books a run of lab days holds.
import type { CollectionStatement, DayRangeQuery } from '@orvane/contracts';
import { collectionStatement, rangeInstants } from '@orvane/domain';
import type { BookInvoice, Books } from '../books/books.ts';

export const inDays = (day: string, { from, to }: DayRangeQuery): boolean => from <= day && day <= to;

export const placedOn = (invoices: readonly BookInvoice[], days: DayRangeQuery): BookInvoice[] =>
  invoices.filter(({ labBusinessDay }) => inDays(labBusinessDay, days));

/** The days' invoices that were not cancelled by the end of the last day. */
export const standingOn = (invoices: readonly BookInvoice[], days: DayRangeQuery): BookInvoice[] =>
  placedOn(invoices, days).filter(({ cancellation }) => !cancellation || cancellation.labBusinessDay > days.to);

/** The whole lab's statement of the days, or that of some of its invoices. */
export function statementOf(books: Books, days: DayRangeQuery, patientInvoices = books.patientInvoices): CollectionStatement {
  return collectionStatement({ ...books, patientInvoices, ...rangeInstants(days, books.setup.timeZone) });
}
