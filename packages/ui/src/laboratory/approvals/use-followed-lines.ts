import type { WorkInvoiceLine } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import { type InvoiceReads, readLine } from '../lists/invoice-reads.ts';
import type { useInvoiceDay } from '../lists/use-invoice-day.ts';

type Followed = {
  line: WorkInvoiceLine;
  /** The last one that may not know of the decision. */
  round: number;
};

/**
 * A day's lines, with those of decided invoices as they were read since. The whole day is read again as well, which takes its
 * time on a busy one, and a reading from before a decision may still arrive after it: neither holds the approver up.
 */
export function useFollowedLines(api: InvoiceReads, { page, pageRound }: ReturnType<typeof useInvoiceDay>, round: number) {
  const [followed, setFollowed] = useState<ReadonlyMap<string, Followed>>(new Map());
  // A sync may begin a reading while the decision runs, and that one knows nothing of it either.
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
        // The whole day says why it can't be read.
        () => {},
      );
    },
  };
}
