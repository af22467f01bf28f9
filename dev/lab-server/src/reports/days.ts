// Selects the records that belong to a range of the lab's business days.
import type { CollectionStatement, DayRangeQuery } from '@orvane/contracts';
import { collectionStatement, rangeInstants } from '@orvane/domain';
import type { BookInvoice, Books } from '../books/books.ts';

export const isDayInRange = (day: string, { from, to }: DayRangeQuery): boolean => from <= day && day <= to;

export const placedOn = (invoices: readonly BookInvoice[], days: DayRangeQuery): BookInvoice[] =>
  invoices.filter(({ labBusinessDay }) => isDayInRange(labBusinessDay, days));

/** The invoices placed on these days that weren't cancelled by the end of the last day. */
export const uncancelledInvoicesOf = (invoices: readonly BookInvoice[], days: DayRangeQuery): BookInvoice[] =>
  placedOn(invoices, days).filter(({ cancellation }) => !cancellation || cancellation.labBusinessDay > days.to);

/**
 * If `patientInvoices` contains only some invoices, use only the sales and unpaid amounts of the result. The amounts received
 * still include payments for the other invoices.
 */
export function statementOf(books: Books, days: DayRangeQuery, patientInvoices = books.patientInvoices): CollectionStatement {
  return collectionStatement({ ...books, patientInvoices, ...rangeInstants(days, books.setup.timeZone) });
}
