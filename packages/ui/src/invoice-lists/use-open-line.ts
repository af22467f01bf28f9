import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useEffect, useState } from 'react';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { type InvoiceReads, readLine } from './invoice-reads.ts';

type OpenLine = {
  api: InvoiceReads;
  /** The id of the invoice that is open on the screen. */
  id: string | null;
  /** The list of the day shown, or null until it has loaded. */
  page: WorkInvoicePage | null;
  /**
   * Further lists on the screen, such as the results of a search. A list that isn't loaded is null. Always pass the same number of
   * lists, and replace a list only after a reload, because an effect depends on each list.
   */
  otherLists?: readonly (readonly WorkInvoiceLine[] | null)[];
  /**
   * The date of the open invoice, in the lab's time zone. Invoices are requested by date and id. So this date is needed if the
   * invoice was never in a list on the screen.
   */
  day?: string | undefined;
};

type Opened = {
  /** The open invoice, or null until it has loaded. */
  line: WorkInvoiceLine | null;
  /** True if the invoice wasn't found among the invoices of its day. */
  isMissing: boolean;
  /** The error if the invoice couldn't be loaded. */
  refusal: unknown;
};

type LookUp = { id: string; refusal: unknown; isMissing: boolean };

/**
 * Returns the invoice that is open on the screen, from the loaded lists. If no list contains the invoice, it is requested
 * separately after each reload of the lists, so that it stays up to date.
 */
export function useOpenLine({ api, id, page, otherLists = [], day }: OpenLine): Opened {
  const [kept, setKept] = useState<WorkInvoiceLine | null>(null);
  const [lookUp, setLookUp] = useState<LookUp | null>(null);
  const begin = useNewestRequest();

  const lists = [page?.lines ?? null, ...otherLists];
  const listed = lists.flatMap(lines => lines?.find(({ patientInvoiceId }) => patientInvoiceId === id) ?? [])[0];
  if (listed && listed !== kept) setKept(listed);
  const line = listed ?? (kept?.patientInvoiceId === id ? kept : null);
  const ownDay = line && page ? calendarDate(line.placedAt, page.timeZone) : day;

  // biome-ignore lint/correctness/useExhaustiveDependencies: `listed` comes from `lists`, each of which is a dependency.
  useEffect(() => {
    const isNewest = begin();
    if (id === null || listed || !ownDay) return;
    readLine(api, id, ownDay).then(
      read => {
        if (!isNewest()) return;
        if (read) setKept(read);
        setLookUp({ id, refusal: null, isMissing: !read });
      },
      refusal => isNewest() && setLookUp({ id, refusal, isMissing: false }),
    );
  }, [api, id, ownDay, begin, ...lists]);

  const own = !listed && lookUp?.id === id ? lookUp : null;
  return { line, isMissing: !line && own?.isMissing === true, refusal: own?.refusal ?? null };
}
