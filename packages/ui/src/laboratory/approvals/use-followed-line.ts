import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useState } from 'react';
import { type InvoiceReads, readLine } from '../lists/invoice-reads.ts';

/**
 * A day's lines, one of them as it was read since. After a decision the whole list is read again, which takes its time on a busy
 * day; the approver goes on as soon as the one invoice is known.
 */
export function useFollowedLine(api: InvoiceReads, page: WorkInvoicePage | null) {
  const [followed, setFollowed] = useState<{ of: WorkInvoicePage; line: WorkInvoiceLine } | null>(null);
  const line = followed?.of === page ? followed?.line : undefined;
  const lines = page?.lines ?? [];
  return {
    lines: line ? lines.map(one => (one.patientInvoiceId === line.patientInvoiceId ? line : one)) : lines,
    followLine({ patientInvoiceId, placedAt }: WorkInvoiceLine) {
      if (!page) return;
      readLine(api, patientInvoiceId, calendarDate(placedAt, page.timeZone)).then(
        line => line && setFollowed({ of: page, line }),
        // The whole list says why it can't be read.
        () => {},
      );
    },
  };
}
