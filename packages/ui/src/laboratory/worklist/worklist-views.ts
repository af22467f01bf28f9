// The three views of the lab's worklist, and which invoices each view contains.
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { boardStatus, comparePlaced, STATUS_LABELS } from '../../invoice-lists/board-status.ts';
import { noInvoicesText } from '../../invoice-lists/complete-from.tsx';
import { toEnter } from '../work-item/work-item-steps.ts';
import { benchStatus, type LabContext, type LabFilter, labGroups } from './lab-board.ts';

export type WorklistView = 'enter' | 'collect' | 'revised';

type View = {
  title: string;
  holds: (line: WorkInvoiceLine) => boolean;
  /** Whether something is still to be done for the invoice in this view. By default, this is so for all its invoices. */
  isUnfinished?: (line: WorkInvoiceLine) => boolean;
  /** Returns the group that lists an invoice. */
  groupOf: LabContext['groupOf'];
  /**
   * Users may search for an unfinished invoice of an earlier day if it is at most this many days old. By default, this is a week.
   */
  maxDays?: number;
  /**
   * Whether all users of this view speak to patients. They see which results aren't released yet, and don't see those that were
   * sent back.
   */
  speaksToPatients: boolean;
  /** The text shown when the day has no invoice for this view. */
  nothing?: string;
};

export const VIEWS: Readonly<Record<WorklistView, View>> = {
  // Some results take weeks.
  enter: {
    title: 'Enter results',
    holds: () => true,
    isUnfinished: line => toEnter(line).length > 0,
    groupOf: benchStatus,
    maxDays: Infinity,
    speaksToPatients: false,
  },
  collect: {
    title: 'To collect',
    holds: line => boardStatus(line) === 'waiting',
    groupOf: boardStatus,
    nothing: 'No sample is waiting to be collected.',
    speaksToPatients: true,
  },
  revised: {
    title: 'Revised',
    holds: line => line.revisedSincePatientInvoiceHandover,
    groupOf: boardStatus,
    nothing: 'No invoice on this day was revised after its report was handed over.',
    speaksToPatients: true,
  },
};

export const SORTS = [
  { value: 'due', label: 'Due soonest' },
  { value: 'newest', label: 'Newest first' },
] as const;
export type WorklistSort = (typeof SORTS)[number]['value'];

export const NO_LAB_FILTER: LabFilter = { status: null, show: null, department: null };

const newestFirst = (a: WorkInvoiceLine, b: WorkInvoiceLine) => comparePlaced(b, a);

type Shown = { filter: LabFilter; sort: WorklistSort; isSearching: boolean; context: LabContext };
type ShownLine = { line: WorkInvoiceLine; heading?: string };

/** The invoices under the headings of their groups. Search results have no headings, and the newest comes first. */
export function filterAndGroupLines(
  lines: readonly WorkInvoiceLine[],
  { filter, sort, isSearching, context }: Shown,
): ShownLine[] {
  const groups = labGroups(lines, filter, context);
  if (isSearching) {
    return groups
      .flatMap(({ lines }) => lines)
      .sort(newestFirst)
      .map(line => ({ line }));
  }
  return groups.flatMap(({ status, lines }) =>
    (sort === 'newest' ? lines.toSorted(newestFirst) : lines).map(line => ({ line, heading: STATUS_LABELS[status] })),
  );
}

const NOTHING_FITS = 'No invoice fits this filter.';

export const emptyDayText = (page: WorkInvoicePage, view: WorklistView): string =>
  VIEWS[view].nothing ?? (page.lines.length > 0 ? NOTHING_FITS : noInvoicesText(page));

/**
 * The text for an empty list: still searching, nothing found, or all found invoices are hidden by a filter. If the search failed,
 * there is no text, because the reason is shown above the list.
 */
export function emptySearchText(
  query: string,
  { answer, refusal }: { answer: readonly unknown[] | null; refusal: unknown },
): string {
  if (!answer) return refusal === null ? 'Looking…' : '';
  return answer.length === 0 ? `No invoice matches “${query}”.` : NOTHING_FITS;
}
