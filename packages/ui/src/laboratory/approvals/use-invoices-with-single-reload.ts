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

/**
 * Returns a day's invoices. After a test is approved or sent back, its invoice is loaded separately, because loading a whole busy
 * day takes long. An older response for the day doesn't replace this invoice.
 */
export function useInvoicesWithSingleReload(
  api: InvoiceReads,
  { page, pageRound }: ReturnType<typeof useDayOrCurrentWork>,
  round: number,
) {
  const [followed, setFollowed] = useState<ReadonlyMap<string, Followed>>(new Map());
  // The number of the latest request for the day's invoices. A sync may send a new request while a test is being approved or sent
  // back. This is a ref, so that the latest number is known even then. The response to that request may be outdated, so the
  // separately loaded invoice is shown instead.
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
