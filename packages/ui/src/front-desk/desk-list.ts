// What the day list of invoices shows for its filter and its search.
import type { PatientInvoiceLine, WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import type { InvoiceRow } from '../laboratory/lists/invoice-search.tsx';
import { type BoardStatus, boardGroups, boardStatus, comparePlaced, STATUS_LABELS } from './board.ts';
import { deskRow, moneyRow } from './desk-rows.tsx';

/** One at a time: a band, what is off the board, or every day's invoices with money due. */
export type DeskFilter = BoardStatus | 'cancelled' | 'due' | null;

const newestFirst = (a: WorkInvoiceLine, b: WorkInvoiceLine) => comparePlaced(b, a);

type Shown = {
  filter: DeskFilter;
  /** The lines of the day, or those that a search found. */
  lines: readonly WorkInvoiceLine[];
  isSearching: boolean;
  due: readonly PatientInvoiceLine[];
  now: Date;
  timeZone: string;
};

export function deskItems({ filter, lines, isSearching, due, now, timeZone }: Shown): InvoiceRow[] {
  if (filter === 'due') return due.map(item => moneyRow(item, timeZone));
  const rowOf = (line: WorkInvoiceLine) => deskRow(line, now, timeZone);
  if (filter === 'cancelled') {
    return lines
      .filter(line => boardStatus(line) === null)
      .sort(newestFirst)
      .map(rowOf);
  }
  const groups = boardGroups(lines, filter);
  if (isSearching) {
    return groups
      .flatMap(({ lines }) => lines)
      .sort(newestFirst)
      .map(rowOf);
  }
  return groups.flatMap(({ status, lines }) => lines.map(line => ({ ...rowOf(line), heading: STATUS_LABELS[status] })));
}

type Empty = {
  page: WorkInvoicePage;
  filter: DeskFilter;
  query: string;
  /** The search or the money due that the list waits for; null when it shows a day. */
  asked: { answer: readonly unknown[] | null; refusal: unknown } | null;
};

const NOTHING_FITS = 'No invoice fits this filter.';

/** Said in place of the rows; nothing when they were refused, since the refusal is told above. */
export function emptyDesk({ page, filter, query, asked }: Empty): string {
  if (asked && !asked.answer) return asked.refusal === null ? 'Looking…' : '';
  if (filter === 'due') return query ? `No invoice matches “${query}” with money due.` : 'No invoice has money due.';
  if (asked?.answer?.length === 0) return `No invoice matches “${query}”.`;
  if (asked || page.lines.length > 0) return NOTHING_FITS;
  return page.labBusinessDay === page.today ? 'No invoices today.' : `No invoices on ${page.labBusinessDay}.`;
}
