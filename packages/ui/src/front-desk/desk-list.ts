// The rows in the front desk's list of invoices, depending on its filter and search.
import type { PatientInvoiceLine, WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { type BoardStatus, boardStatus, comparePlaced, STATUS_LABELS } from '../invoice-lists/board-status.ts';
import { noInvoicesText } from '../invoice-lists/complete-from.tsx';
import { type InvoiceRow, tellNamesakesApart } from '../invoice-lists/invoice-row.tsx';
import { pickInOrder } from '../invoice-lists/use-show-only.ts';
import { boardGroups } from './board.ts';
import { deskRow, moneyRow } from './desk-rows.tsx';

/**
 * `due` shows the invoices with money due, from all days. The other values filter the selected day's invoices or the search
 * results. Null hides only cancelled invoices.
 */
export type DeskFilter = BoardStatus | 'cancelled' | 'due' | null;

const newestFirst = (a: WorkInvoiceLine, b: WorkInvoiceLine) => comparePlaced(b, a);

type Shown = {
  filter: DeskFilter;
  /** The invoices of the day, or those found by the search. */
  lines: readonly WorkInvoiceLine[];
  isSearching: boolean;
  invoicesWithBalance: readonly PatientInvoiceLine[];
  /** The ids of the only invoices to show, even if the filter hides them. Null shows all. */
  onlyIds: ReadonlySet<string> | null;
  now: Date;
  timeZone: string;
};

export function buildInvoiceRows(shown: Shown): InvoiceRow[] {
  const { lines, onlyIds, now, timeZone } = shown;
  const rows = rowsOf(shown);
  if (!onlyIds) return tellNamesakesApart(rows);
  const all = [...lines.map(line => deskRow(line, now, timeZone)), ...rows];
  return tellNamesakesApart(pickInOrder(onlyIds, all, ({ id }) => id));
}

function rowsOf({ filter, lines, isSearching, invoicesWithBalance, now, timeZone }: Shown): InvoiceRow[] {
  if (filter === 'due') return invoicesWithBalance.map(item => moneyRow(item, timeZone));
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
  /**
   * The state of the request if the list shows search results or unpaid invoices. Null if the list shows the invoices of a day.
   */
  asked: { answer: readonly unknown[] | null; refusal: unknown } | null;
};

const NOTHING_FITS = 'No invoice fits this filter.';

/** The text in an empty list. After an error the text is empty, because the error message is shown above the list. */
export function emptyListText({ page, filter, query, asked }: Empty): string {
  if (asked && !asked.answer) return asked.refusal === null ? 'Looking…' : '';
  if (filter === 'due') return query ? `No invoice matches “${query}” with money due.` : 'No invoice has money due.';
  if (asked?.answer?.length === 0) return `No invoice matches “${query}”.`;
  if (asked || page.lines.length > 0) return NOTHING_FITS;
  return noInvoicesText(page);
}
