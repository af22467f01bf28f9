// The group that a list shows for an invoice, whether its report is late, and how invoices are sorted.
import type { WorkInvoiceLine } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';

export type BoardStatus = 'waiting' | 'ready' | 'in-the-lab' | 'handed-over';

/** The headings of the groups in the front desk's list of invoices. */
export const STATUS_LABELS: Readonly<Record<BoardStatus, string>> = {
  waiting: 'Awaiting collection',
  ready: 'Ready to hand over',
  'in-the-lab': 'In the lab',
  'handed-over': 'Handed over',
};

/** Shorter names of the invoice groups, for the filter. */
export const PILL_LABELS: Readonly<Record<BoardStatus, string>> = {
  waiting: 'To collect',
  ready: 'Ready',
  'in-the-lab': 'In the lab',
  'handed-over': 'Handed over',
};

export const isInvoiceCancelled = ({ cancelled, stage }: WorkInvoiceLine): boolean => cancelled || stage === 'cancelled';

/** Whether the sample for at least one test of the invoice is still to be collected. */
export const toCollect = ({ tests }: WorkInvoiceLine): boolean => tests.some(({ stage }) => stage === 'waiting');

export const isFinished = (stage: LabTestStage): boolean => stage === 'released' || stage === 'not-done';

/**
 * The group in which the list shows an invoice, or null if the invoice is cancelled. While a test is in work, the invoice stays in
 * the lab, even after a report of its other tests was handed over.
 */
export function boardStatus(line: WorkInvoiceLine): BoardStatus | null {
  if (isInvoiceCancelled(line)) return null;
  if (line.tests.length === 0 || toCollect(line)) return 'waiting';
  if (!line.tests.every(({ stage }) => isFinished(stage))) return 'in-the-lab';
  return line.stage === 'handed-over' ? 'handed-over' : 'ready';
}

export const progress = ({ tests }: WorkInvoiceLine): { done: number; total: number } => ({
  done: tests.filter(({ stage }) => isFinished(stage)).length,
  total: tests.length,
});

export const dueTime = ({ readyAt, revisedReadyAt }: WorkInvoiceLine): string | null => revisedReadyAt ?? readyAt;

/** Whether the report is not ready although the time promised to the patient has passed. */
export function isLate(line: WorkInvoiceLine, now: Date): boolean {
  const band = boardStatus(line);
  return (band === 'waiting' || band === 'in-the-lab') && hasDueTimePassed(line, now);
}

export function hasDueTimePassed(line: WorkInvoiceLine, now: Date): boolean {
  const due = dueTime(line);
  return due !== null && now.getTime() > Date.parse(due);
}

/** Sorts by due time. Invoices without one are last. */
export function compareDue(a: WorkInvoiceLine, b: WorkInvoiceLine): number {
  const [first, second] = [dueTime(a), dueTime(b)];
  if (first === null || second === null) return Number(first === null) - Number(second === null);
  return Date.parse(first) - Date.parse(second);
}

export const comparePlaced = (a: Pick<WorkInvoiceLine, 'placedAt'>, b: Pick<WorkInvoiceLine, 'placedAt'>): number =>
  Date.parse(a.placedAt) - Date.parse(b.placedAt);

export type BoardGroup = { status: BoardStatus; lines: WorkInvoiceLine[] };

/** Groups invoices by status. Empty groups are left out. */
export function groupByStatus(
  lines: readonly WorkInvoiceLine[],
  order: readonly BoardStatus[],
  compare: (a: WorkInvoiceLine, b: WorkInvoiceLine) => number,
  statusOf = boardStatus,
): BoardGroup[] {
  const byBand = Map.groupBy(lines, line => statusOf(line));
  return order.flatMap(status => {
    const inBand = byBand.get(status);
    return inBand ? [{ status, lines: inBand.sort(compare) }] : [];
  });
}
