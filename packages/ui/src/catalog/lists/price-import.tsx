// Describes how a price list is imported from a spreadsheet file.
import type { PriceListAnswer } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { type PriceRow, priceRowsIn } from './price-list.ts';
import type { ImportedList, ListAnswer, ListColumn } from './use-list-import.ts';

/**
 * The order must match that of `cells` in `answerOf`, because the table picks each cell by the
 * index of its column.
 */
const COLUMNS: readonly ListColumn[] = [
  { label: 'Short code', width: '5.25rem' },
  { label: 'Test' },
  { label: 'Price now', width: '5.25rem', end: true },
  { label: 'New price', width: '5.25rem', end: true },
];

const NOTE =
  'Only prices change: no test is added, removed or renamed. Each change shows in the test’s History. Invoices already made keep their prices.';

/**
 * The `problem` code of a line picks its text here. A line without a problem gets no reason.
 */
const WHY = {
  NOT_FOUND: 'No test of this lab has this short code.',
  REPEATED: 'This short code is on more than one row.',
};

/**
 * Serves the preview and the save alike. The index keeps the keys unique when a short code is
 * repeated, such as “0 CBC” and “1 CBC”. A null old price is shown as a dash. The state “changed”
 * is renamed to “changes”, while other states are passed on as they are.
 */
const answerOf = ({ lines, changed }: PriceListAnswer): ListAnswer => ({
  changes: changed,
  lines: lines.map(({ shortCode, name, beforePaise, afterPaise, state, problem }, index) => ({
    key: `${index} ${shortCode}`,
    cells: [
      <span key="code" className="font-mono">
        {shortCode}
      </span>,
      name ?? '—',
      beforePaise === null ? '—' : formatRupees(beforePaise),
      formatRupees(afterPaise),
    ],
    state: state === 'changed' ? 'changes' : state,
    why: problem && WHY[problem],
  })),
});

export const priceImport = (api: Pick<Bridge, 'previewPrices' | 'applyPrices'>): ImportedList<PriceRow> => ({
  title: 'Price list',
  columns: COLUMNS,
  note: NOTE,
  // One change gives “Set 1 price”, and two give “Set 2 prices”.
  applyLabel: changes => `Set ${count(changes, 'price', 'prices')}`,
  read: priceRowsIn,
  preview: async rows => answerOf(await api.previewPrices(rows)),
  apply: async rows => answerOf(await api.applyPrices(rows)),
  doneText: changes => `${count(changes, 'price', 'prices')} set. The counters take them with the next sync.`,
});
