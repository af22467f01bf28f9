// Groups, sorts and counts the invoices in the front desk's list.
import type { WorkInvoiceLine } from '@orvane/application';
import {
  type BoardGroup,
  type BoardStatus,
  boardStatus,
  compareDue,
  comparePlaced,
  groupByStatus,
} from '../invoice-lists/board-status.ts';

/** The order of the groups: samples to collect, reports to hand over, work in the lab, finished invoices. */
export const BOARD_ORDER: readonly BoardStatus[] = ['waiting', 'ready', 'in-the-lab', 'handed-over'];

/** Sorts the invoices of a group by due time, then by when they were billed. */
export const compareLines = (a: WorkInvoiceLine, b: WorkInvoiceLine): number => compareDue(a, b) || comparePlaced(a, b);

/** The groups that the list shows for a filter: one group, or all groups if the filter is null. */
export function boardGroups(lines: readonly WorkInvoiceLine[], filter: BoardStatus | null): BoardGroup[] {
  const kept = lines.filter(line => filter === null || boardStatus(line) === filter);
  return groupByStatus(kept, BOARD_ORDER, compareLines);
}

export function boardCounts(lines: readonly WorkInvoiceLine[]): Record<BoardStatus, number> {
  const counts: Record<BoardStatus, number> = { waiting: 0, ready: 0, 'in-the-lab': 0, 'handed-over': 0 };
  for (const line of lines) {
    const status = boardStatus(line);
    if (status) counts[status]++;
  }
  return counts;
}
