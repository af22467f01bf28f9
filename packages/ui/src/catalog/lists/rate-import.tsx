// Describes how a list of outside labs' rates is imported from a spreadsheet file.
import type { RateListAnswer } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { type RateRow, rateRowsIn } from './price-list.ts';
import type { ImportedList, ListAnswer, ListColumn } from './use-list-import.ts';

/**
 * The order must match that of `cells` in `answerOf`: the table finds a cell by its column's
 * index, so a column added here needs a cell at the same place.
 */
const COLUMNS: readonly ListColumn[] = [
  { label: 'Short code', width: '5.25rem' },
  { label: 'Test' },
  { label: 'Outlab' },
  { label: 'Charges now', short: 'Now', width: '4.75rem', end: true },
  { label: 'New rate', width: '4.75rem', end: true },
  { label: 'From', width: '4.5rem' },
];

const NOTE =
  'Rates are added, never changed: a test costs the rate in force on its invoice’s day. A row the outlab already has is left as it is.';

/**
 * The type takes its keys from the answer's own problem codes, without null. If the contract gains
 * a code, this object no longer compiles until it has a text for it.
 */
const RATE_WHY: Record<NonNullable<RateListAnswer['lines'][number]['problem']>, string> = {
  TEST_NOT_FOUND: 'No test of this lab has this short code.',
  OUTLAB_NOT_FOUND: 'No outlab in use has this name.',
  OUTLAB_AMBIGUOUS: 'Two outlabs have this name: rename one in Finance › Vendors.',
  RATE_BACKDATED: 'A new rate can’t start before today once the outlab has one.',
  RATE_EXISTS: 'The outlab already has another rate from this day.',
  REPEATED: 'The same test, outlab and day are on more than one row.',
};

/**
 * Counts added rates as changes, and renames the state “new” to “changes” to suit the shared
 * table. The key includes the outlab, since a test can have a row for each of several outlabs, and
 * the index keeps exact repeats apart. A test name or current rate that is null is shown as a
 * dash.
 */
const answerOf = ({ lines, added }: RateListAnswer): ListAnswer => ({
  changes: added,
  lines: lines.map(({ shortCode, testName, outlab, currentPaise, costPaise, fromDay, state, problem }, index) => ({
    key: `${index} ${shortCode} ${outlab}`,
    cells: [
      <span key="code" className="font-mono">
        {shortCode}
      </span>,
      testName ?? '—',
      outlab,
      currentPaise === null ? '—' : formatRupees(currentPaise),
      formatRupees(costPaise),
      formatDay(fromDay),
    ],
    state: state === 'new' ? 'changes' : state,
    why: problem && RATE_WHY[problem],
  })),
});

export const rateImport = (api: Pick<Bridge, 'previewRates' | 'applyRates'>): ImportedList<RateRow> => ({
  title: 'Rate list',
  columns: COLUMNS,
  note: NOTE,
  applyLabel: changes => `Add ${count(changes, 'rate', 'rates')}`,
  // The lab's day is looked up at each read and not when `rateImport` is called, so a blank “from”
  // cell gets the day on which the file is read, even if the screen was opened the day before.
  read: rows => rateRowsIn(rows, currentLabDay()),
  preview: async rows => answerOf(await api.previewRates(rows)),
  apply: async rows => answerOf(await api.applyRates(rows)),
  doneText: changes => `${count(changes, 'rate', 'rates')} added.`,
});
