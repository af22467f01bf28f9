// Finished invoices are removed from this computer after some months. These texts say so. Otherwise, an empty list would look as
// if there had been no invoices.
import type { WorkInvoicePage } from '@orvane/application';
import { count } from '../words/count.ts';
import { notAllInvoicesText } from '../words/more-matches.ts';
import { shortDay } from '../words/time-text.ts';

/** Says since which day this computer has all finished invoices. `completeFrom` is that day. */
export const completeFromText = (completeFrom: string): string =>
  `This computer has all invoices since ${shortDay(completeFrom)}.`;

type InvoiceCountProps = {
  /** How many invoices the list shows. */
  shown: number;
  /** The day since which this computer has all finished invoices. Null if none can be missing from the list. */
  completeFrom: string | null;
  /** Whether the list leaves out older invoices because it would get too long. */
  hasMore?: boolean;
  isSearching?: boolean;
  /** Further text behind the number of invoices. */
  note?: string | undefined;
};

/** The footer of a list of invoices. */
export const InvoiceCount = ({ shown, completeFrom, hasMore = false, isSearching = true, note }: InvoiceCountProps) => (
  <>
    {count(shown, 'invoice', 'invoices')}
    {note}
    {hasMore ? <p>{notAllInvoicesText(isSearching)}</p> : completeFrom && <p>{completeFromText(completeFrom)}</p>}
  </>
);

/**
 * Returns `page.completeFrom` if finished invoices may be missing from a list, and otherwise null. A search covers all days. Without
 * one, the list shows the invoices of `page.labBusinessDay`. Unfinished invoices are never missing.
 */
export const findCompleteFrom = (page: WorkInvoicePage | null, isSearching: boolean): string | null =>
  page?.completeFrom && (isSearching || page.labBusinessDay < page.completeFrom) ? page.completeFrom : null;

/** The text in the list of a day without invoices. */
export function noInvoicesText(page: WorkInvoicePage): string {
  const { labBusinessDay: day, today } = page;
  if (day === today) return 'No invoices today.';
  return findCompleteFrom(page, false) ? `No invoices of ${day} are on this computer.` : `No invoices on ${day}.`;
}
