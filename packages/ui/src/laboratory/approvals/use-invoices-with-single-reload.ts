import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { type InvoiceReads, readLine } from '../lists/invoice-reads.ts';
import type { useDayOrCurrentWork } from '../lists/use-day-or-current-work.ts';

type Followed = {
  line: WorkInvoiceLine;
  /**
   * The number of the latest request for the day's invoices when the test was approved or sent back. Responses to this request
   * and earlier ones may still show the test as waiting for approval.
   */
  round: number;
};

/** Returns a day's invoices. `followLine` reloads a single one after a change, because reloading a whole busy day takes long. */
export function useInvoicesWithSingleReload(
  api: InvoiceReads,
  { page, pageRound }: ReturnType<typeof useDayOrCurrentWork>,
  round: number,
) {
  const [followed, setFollowed] = useState<ReadonlyMap<string, Followed>>(new Map());
  // `round` is the number of the latest request for the day's invoices. This is a ref, because a sync may increase `round` while
  // a test is being approved.
  const latestRound = useLatest(round);
  const newest = (line: WorkInvoiceLine) => {
    const since = followed.get(line.patientInvoiceId);
    return since && since.round >= pageRound ? since.line : line;
  };
  return {
    lines: page?.lines.map(newest) ?? [],
    followLine({ patientInvoiceId, placedAt }: WorkInvoiceLine) {
      if (!page) return;
      const { current: round } = latestRound;
      readLine(api, patientInvoiceId, calendarDate(placedAt, page.timeZone)).then(
        line => line && setFollowed(before => new Map([...before, [patientInvoiceId, { line, round }]])),
        // If this invoice can't be loaded, no message is needed. All invoices of the day are reloaded too, and if that fails, the
        // screen shows an error.
        () => {},
      );
    },
  };
}
