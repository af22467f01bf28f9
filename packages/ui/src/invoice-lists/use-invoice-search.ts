import { useQueuedAnswer } from '../reading/use-queued-answer.ts';
import { type InvoiceReads, searchInvoices } from './invoice-reads.ts';

/** Finds invoices of any day. If the search text is empty, nothing is loaded. Searches again when `round` changes. */
export function useInvoiceSearch(api: InvoiceReads, query: string, round: number) {
  const { answer, refusal } = useQueuedAnswer(query || null, () => searchInvoices(api, query), round);
  return {
    /** The invoices found, or null before the response. */
    answer: answer?.lines ?? null,
    /** Whether older invoices match too, but aren't in `answer`. */
    hasMore: answer?.hasMore ?? false,
    refusal,
  };
}
