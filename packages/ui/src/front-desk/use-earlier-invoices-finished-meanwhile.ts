/*
 * Remembers the invoices of earlier days that each page lists, and reads the lines of those that a
 * later page no longer contains. The missing ids, joined, identify the request, and are null if
 * none are missing.
 */
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { useMemo, useRef } from 'react';
import { type InvoiceReads, type PatientInvoiceHit, readLines } from '../invoice-lists/invoice-reads.ts';
import { useAnswer } from '../reading/use-answer.ts';

type Finished = { lines: readonly WorkInvoiceLine[]; refusal: unknown };

/**
 * Invoices of earlier days disappear from the list once they are finished. This hook loads them separately, so that they stay on
 * the screen.
 */
export function useEarlierInvoicesFinishedMeanwhile(api: InvoiceReads, page: WorkInvoicePage | null, round: number): Finished {
  const seen = useRef<ReadonlyMap<string, PatientInvoiceHit>>(new Map());
  const gone = useMemo(() => {
    if (!page) return [];
    const listed = new Set(page.lines.map(({ patientInvoiceId }) => patientInvoiceId));
    // The day is worked out in the page's time zone, so that it can be compared with `page.today`.
    const earlier = page.lines
      .map(({ patientInvoiceId, placedAt }) => ({ patientInvoiceId, labBusinessDay: calendarDate(placedAt, page.timeZone) }))
      .filter(({ labBusinessDay }) => labBusinessDay !== page.today);
    // Entries are only added or replaced, never removed. If A and B were listed and the next page
    // has only B, `gone` is A; once A is listed again, `gone` is empty.
    seen.current = new Map([...seen.current, ...earlier.map(hit => [hit.patientInvoiceId, hit] as const)]);
    return [...seen.current.values()].filter(({ patientInvoiceId }) => !listed.has(patientInvoiceId));
  }, [page]);
  const ids = useMemo(() => gone.map(({ patientInvoiceId }) => patientInvoiceId), [gone]);
  const { last, refusal } = useAnswer(ids.length > 0 ? ids.join() : null, () => readLines(api, gone), round);
  // Drops lines in `last` whose invoice is listed again, which would otherwise appear twice.
  const lines = useMemo(() => last?.filter(({ patientInvoiceId }) => ids.includes(patientInvoiceId)) ?? [], [last, ids]);
  return { lines, refusal };
}
