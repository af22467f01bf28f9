import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { type InvoiceReads, readLine } from '../lists/invoice-reads.ts';
import type { useInvoicesOfDay } from '../lists/use-invoices-of-day.ts';

type Followed = {
  line: WorkInvoiceLine;
  /**
   * The number of the latest request for the day's invoices when the decision was made. Responses to this request, or to earlier
   * ones, may lack the decision.
   */
  round: number;
};

/**
 * Returns a day's invoices. After a decision about an invoice's tests, that invoice is read again by itself, because reading a
 * whole busy day takes long. A late response from before the decision doesn't bring the old version back.
 */
export function useLinesAfterDecisions(
  api: InvoiceReads,
  { page, pageRound }: ReturnType<typeof useInvoicesOfDay>,
  round: number,
) {
  const [followed, setFollowed] = useState<ReadonlyMap<string, Followed>>(new Map());
  // A sync may request the day's invoices again while the decision is being saved. The response to that request may lack the
  // decision, so the number of the latest request must be known.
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
        // This error needs no message. The whole day is read again as well, and if that fails too, the screen says why.
        () => {},
      );
    },
  };
}
