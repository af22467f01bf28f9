import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useEffect, useState } from 'react';
import { useNewest } from '../../reading/use-newest.ts';
import { type InvoiceReads, readLine } from './invoice-reads.ts';

type OpenLine = {
  api: InvoiceReads;
  /** The open invoice. */
  id: string | null;
  /** What the screen has read, each list made anew by a reading. */
  lists: readonly (readonly WorkInvoiceLine[] | null)[];
  timeZone: string | undefined;
  /** Where an invoice is that no list has held yet. */
  day?: string | undefined;
};

type Opened = {
  /** Null until it is read. */
  line: WorkInvoiceLine | null;
  /** Its day doesn't hold it. */
  isMissing: boolean;
  /** Why it could not be read where it was looked for. */
  refusal: unknown;
};

type LookUp = { id: string; refusal: unknown; isMissing: boolean };

/**
 * The line of the open invoice. Once no list holds it any more, it is read from its own day as often as the lists are, so that
 * the pane goes on following what is done to it.
 */
export function useOpenLine({ api, id, lists, timeZone, day }: OpenLine): Opened {
  const [kept, setKept] = useState<WorkInvoiceLine | null>(null);
  const [lookUp, setLookUp] = useState<LookUp | null>(null);
  const begin = useNewest();

  const listed = lists.flatMap(lines => lines?.find(({ patientInvoiceId }) => patientInvoiceId === id) ?? [])[0];
  if (listed && listed !== kept) setKept(listed);
  const line = listed ?? (kept?.patientInvoiceId === id ? kept : null);
  const ownDay = line && timeZone ? calendarDate(line.placedAt, timeZone) : day;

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
