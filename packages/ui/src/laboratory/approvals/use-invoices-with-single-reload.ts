import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { type InvoiceReads, readLine } from '../../invoice-lists/invoice-reads.ts';
import type { useDayOrCurrentWork } from '../../invoice-lists/use-day-or-current-work.ts';

type Followed = {
  line: WorkInvoiceLine;
  /**
   * The number of the latest request for the day's invoices when the test was approved or sent back. Responses to this request
   * and earlier ones may still show the test as waiting for approval.
   */
  round: number;
};

/**
 * Returns a day's invoices, and a function `followLine` that reloads a single invoice after a change. Reloading all invoices of a
 * busy day takes long.
 */
export function useInvoicesWithSingleReload(
  api: InvoiceReads,
  { page, pageRound }: ReturnType<typeof useDayOrCurrentWork>,
  round: number,
) {
  const [followed, setFollowed] = useState<ReadonlyMap<string, Followed>>(new Map());
  // `round` counts the reloads of the day's invoices. A sync may increase `round` while a test is being approved, so `followLine`
  // reads the latest value from a ref.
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
