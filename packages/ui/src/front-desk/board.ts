// Where each invoice stands for the front desk and the lab: in one of four bands, and within its band by when it is due.
import type { WorkInvoiceLine } from '@orvane/application';
import type { LabTestStage, PatientInvoiceStatus } from '@orvane/domain';

export type BoardStatus = 'waiting' | 'ready' | 'in-the-lab' | 'handed-over';

/** The desk's order: samples to collect, reports to hand over, then the lab's work and what is done. */
export const BOARD_ORDER: readonly BoardStatus[] = ['waiting', 'ready', 'in-the-lab', 'handed-over'];

/** The headings of the bands. */
export const STATUS_LABELS: Readonly<Record<BoardStatus, string>> = {
  waiting: 'Awaiting collection',
  ready: 'Ready to hand over',
  'in-the-lab': 'In the lab',
  'handed-over': 'Handed over',
};

/** The bands in a filter, where room is short. */
export const PILL_LABELS: Readonly<Record<BoardStatus, string>> = {
  waiting: 'To collect',
  ready: 'Ready',
  'in-the-lab': 'In the lab',
  'handed-over': 'Handed over',
};

const BANDS: Readonly<Record<PatientInvoiceStatus, BoardStatus | null>> = {
  'awaiting-collection': 'waiting',
  'in-the-lab': 'in-the-lab',
  'partly-ready': 'in-the-lab',
  ready: 'ready',
  'partly-handed-over': 'ready',
  'handed-over': 'handed-over',
  cancelled: null,
};

export const isCancelled = ({ cancelled, stage }: WorkInvoiceLine): boolean => cancelled || stage === 'cancelled';

/** Does a test still wait for its sample? */
export const toCollect = ({ tests }: WorkInvoiceLine): boolean => tests.some(({ stage }) => stage === 'waiting');

/** The band of an invoice; a cancelled one is not on the board. */
export function boardStatus(line: WorkInvoiceLine): BoardStatus | null {
  if (isCancelled(line)) return null;
  return toCollect(line) ? 'waiting' : BANDS[line.stage];
}

export const isFinished = (stage: LabTestStage): boolean => stage === 'released' || stage === 'not-done';

/** The tests with nothing left to do, out of all; an invoice without tests has no lab work. */
export const progress = ({ tests }: WorkInvoiceLine): { done: number; total: number } => ({
  done: tests.filter(({ stage }) => isFinished(stage)).length,
  total: tests.length,
});

export const dueTime = ({ readyAt, revisedReadyAt }: WorkInvoiceLine): string | null => revisedReadyAt ?? readyAt;

/** Is it past the time that the patient was told? */
export function isLate(line: WorkInvoiceLine, now: Date): boolean {
  const band = boardStatus(line);
  return (band === 'waiting' || band === 'in-the-lab') && isPastDue(line, now);
}

export function isPastDue(line: WorkInvoiceLine, now: Date): boolean {
  const due = dueTime(line);
  return due !== null && now.getTime() > Date.parse(due);
}

/** The soonest due first, and those without a due time last. */
export function compareDue(a: WorkInvoiceLine, b: WorkInvoiceLine): number {
  const [first, second] = [dueTime(a), dueTime(b)];
  if (first === null || second === null) return Number(first === null) - Number(second === null);
  return Date.parse(first) - Date.parse(second);
}

export const comparePlaced = (a: Pick<WorkInvoiceLine, 'placedAt'>, b: Pick<WorkInvoiceLine, 'placedAt'>): number =>
  Date.parse(a.placedAt) - Date.parse(b.placedAt);

/** The order of the lines in a band. */
export const compareLines = (a: WorkInvoiceLine, b: WorkInvoiceLine): number => compareDue(a, b) || comparePlaced(a, b);

export type BoardGroup = { status: BoardStatus; lines: WorkInvoiceLine[] };

/** The lines by band, without the bands that hold none. */
export function bandsOf(
  lines: readonly WorkInvoiceLine[],
  order: readonly BoardStatus[],
  compare: (a: WorkInvoiceLine, b: WorkInvoiceLine) => number,
): BoardGroup[] {
  const byBand = Map.groupBy(lines, boardStatus);
  return order.flatMap(status => {
    const inBand = byBand.get(status);
    return inBand ? [{ status, lines: inBand.sort(compare) }] : [];
  });
}

const owes = ({ balanceDuePaise }: WorkInvoiceLine) => balanceDuePaise > 0;

/** The board as the desk shows it: all of it, one band, or the invoices with money due. */
export function boardGroups(lines: readonly WorkInvoiceLine[], filter: BoardStatus | 'due' | null): BoardGroup[] {
  const kept = lines.filter(line => filter === null || (filter === 'due' ? owes(line) : boardStatus(line) === filter));
  return bandsOf(kept, BOARD_ORDER, compareLines);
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
