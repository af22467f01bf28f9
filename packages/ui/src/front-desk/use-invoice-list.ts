import type { WorkInvoiceLine } from '@orvane/application';
import { useCallback, useMemo } from 'react';
import { withMatchingWork } from '../invoice-lists/invoice-reads.ts';
import { useDayOrCurrentWork } from '../invoice-lists/use-day-or-current-work.ts';
import { useInvoiceSearch } from '../invoice-lists/use-invoice-search.ts';
import { useMinuteCounter } from '../reading/use-minute-counter.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';
import { useReloadCounter } from '../reading/use-reload-counter.ts';
import { buildInvoiceRows, type DeskFilter } from './desk-list.ts';
import type { InvoicesInput } from './invoices-input.ts';

const DUE_LIMIT = 100;
const NONE: readonly never[] = [];

type InvoiceListInput = Pick<InvoicesInput, 'api' | 'shell'> & {
  /** The day to show. Null shows today's invoices and the unfinished ones of earlier days. */
  day: string | null;
  query: string;
  filter: DeskFilter;
  /** The ids of the only invoices to show, even if the filter hides them. Null shows all. */
  onlyIds: ReadonlySet<string> | null;
  now: () => Date;
};

/** Loads the invoices of a day, those that match the search, or those with money due. Turns them into the rows of the list. */
export function useInvoiceList({ api, shell, day, query, filter, onlyIds, now }: InvoiceListInput) {
  const { round, readAgain, place, isShown } = useReloadCounter(shell);
  const minutes = useMinuteCounter(isShown);
  const { page, refusal } = useDayOrCurrentWork({ api, shell, day, round });
  const found = useInvoiceSearch(api, query, round);
  // Requests one invoice more than the list shows, to find out whether the list leaves out others.
  const dueQuery = { dueOnly: true, withRefundsDue: true, limit: DUE_LIMIT + 1, ...(query && { search: query }) };
  const allDue = useQueuedAnswer(
    filter === 'due' ? JSON.stringify(dueQuery) : null,
    () => api.listPatientInvoices(dueQuery),
    round,
  );
  const due = { ...allDue, answer: useMemo(() => allDue.answer?.slice(0, DUE_LIMIT) ?? null, [allDue.answer]) };

  const isSearching = query !== '';
  const lines: readonly WorkInvoiceLine[] = (isSearching ? found.answer : page?.lines) ?? NONE;
  const findMatches = useCallback(() => withMatchingWork(lines, page?.lines ?? NONE, query), [lines, page, query]);
  // The rows show how late each invoice is, so they are calculated again every minute.
  // biome-ignore lint/correctness/useExhaustiveDependencies(minutes): See above.
  const items = useMemo(
    () =>
      page
        ? buildInvoiceRows({
            filter,
            lines: onlyIds ? findMatches() : lines,
            isSearching,
            invoicesWithBalance: due.answer ?? NONE,
            onlyIds,
            now: now(),
            timeZone: page.timeZone,
          })
        : [],
    [page, filter, lines, findMatches, isSearching, due.answer, onlyIds, now, minutes],
  );

  return {
    page,
    refusal,
    /** The response to the search. */
    found,
    /** The invoices with money due, from all days. Only loaded while the filter `due` is chosen. */
    due,
    /** Whether the search results, or the invoices with money due, leave out older ones. */
    hasMore: filter === 'due' ? (allDue.answer?.length ?? 0) > DUE_LIMIT : found.hasMore,
    /** The invoices of the day, or those found by the search. */
    lines,
    /** Returns the invoices that match the search, even if its response leaves them out because there are newer ones. */
    findMatches,
    items,
    readAgain,
    place,
  };
}
