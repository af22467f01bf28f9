// Groups, sorts and counts the invoices in the front desk's list.
import type { WorkInvoiceLine } from '@orvane/application';
import {
  type BoardGroup,
  type BoardStatus,
  boardStatus,
  compareDue,
  comparePlaced,
  groupByStatus,
} from '../laboratory/lists/board-status.ts';

/** The order of the groups: samples to collect, reports to hand over, work in the lab, finished invoices. */
export const BOARD_ORDER: readonly BoardStatus[] = ['waiting', 'ready', 'in-the-lab', 'handed-over'];

/** Sorts the invoices of a group by due time, then by when they were billed. */
export const compareLines = (a: WorkInvoiceLine, b: WorkInvoiceLine): number => compareDue(a, b) || comparePlaced(a, b);

const owes = ({ balanceDuePaise }: WorkInvoiceLine) => balanceDuePaise > 0;

/** The groups that the list shows for a filter: all groups, one of them, or the invoices with money due. */
export function boardGroups(lines: readonly WorkInvoiceLine[], filter: BoardStatus | 'due' | null): BoardGroup[] {
  const kept = lines.filter(line => filter === null || (filter === 'due' ? owes(line) : boardStatus(line) === filter));
  return groupByStatus(kept, BOARD_ORDER, compareLines);
}

type BoardCounts = Record<BoardStatus | 'due', number>;

export function boardCounts(lines: readonly WorkInvoiceLine[]): BoardCounts {
  const counts: BoardCounts = { waiting: 0, ready: 0, 'in-the-lab': 0, 'handed-over': 0, due: 0 };
  for (const line of lines) {
    const status = boardStatus(line);
    if (!status) continue;
    counts[status]++;
    if (owes(line)) counts.due++;
  }
  return counts;
}
