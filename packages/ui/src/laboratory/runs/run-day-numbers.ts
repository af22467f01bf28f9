// Finds a row of the screen "By run" by a typed day number, such as "R1-003". Rows of different days can have the same number.
import type { RunTest } from '@orvane/application';
import { readDayNumber } from '@orvane/domain';
import { findByDayNumber } from '../../invoice-lists/typed-day-number.ts';
import { shortDay } from '../../words/time-text.ts';
import { TO_ENTER } from '../entry/entry-stages.ts';

type NumberedRow = Pick<RunTest, 'dayNumber' | 'patientInvoiceNumber' | 'day' | 'stage'>;

/**
 * Returns the index of the row with the typed short invoice number, such as "R1-007" or only "7". Returns -1 unless exactly one
 * number matches.
 */
export function rowOfDayNumber(rows: readonly NumberedRow[], typed: string): number {
  const named = rowsNamed(rows, typed);
  const [first] = named;
  return first && dayNumbersOf(named).length === 1 ? rows.indexOf(first) : -1;
}

/**
 * Invoices are numbered anew each day. Returns the index of today's row with the typed number, or -1. Yesterday's row with the
 * same number belongs to another patient. If that row still waits for results, the user may mean it, so the result is -1 too.
 */
export function findTodaysRow(rows: readonly NumberedRow[], typed: string): number {
  const index = rowOfDayNumber(rows, typed);
  return rows[index]?.day || findEarlierRowToEnter(rows, typed) ? -1 : index;
}

/** Returns a row of an earlier day that has the typed number and still waits for results. */
const findEarlierRowToEnter = (rows: readonly NumberedRow[], typed: string) =>
  findByDayNumber(typed, rows).findLast(({ day, stage }) => day !== undefined && TO_ENTER.has(stage));

/**
 * Returns a message that says why a typed day number (an invoice's number within its day) leads to no row. Either no invoice of
 * today has this number, or several invoices match, or the row was added only after the search.
 */
export function explainUnmatchedDayNumber(rows: readonly NumberedRow[], typed: string): string {
  const number = typed.trim();
  const latest = rows[rowOfDayNumber(rows, typed)];
  if (latest?.day) return `${latest.dayNumber} is from ${shortDay(latest.day)}, not from today. Press Enter again to go there.`;
  const earlier = findEarlierRowToEnter(rows, typed);
  if (latest && earlier?.day) {
    return `${earlier.dayNumber} from ${shortDay(earlier.day)} is in this run too. Press Enter again to go to today’s ${latest.dayNumber}.`;
  }
  if (latest) return `${latest.dayNumber} was collected meanwhile. Press Enter again to go there.`;
  const several = dayNumbersOf(rowsNamed(rows, typed));
  const last = several.pop();
  if (last === undefined || several.length === 0) return `No row of this run has day number ${number}.`;
  const code = readDayNumber(last)?.code ?? '';
  return `${number} can be ${several.join(', ')} or ${last}. Type the code too, such as ${code}-${number}.`;
}

/**
 * Returns the rows whose invoice has the typed number within its day, such as "R1-003". If rows of several days match, only those
 * of the latest day are returned.
 */
function rowsNamed<Row extends NumberedRow>(rows: readonly Row[], typed: string): Row[] {
  const named = findByDayNumber(typed, rows);
  const latest = Math.max(...named.map(invoiceDay));
  return named.filter(row => invoiceDay(row) === latest);
}

const dayNumbersOf = (rows: readonly NumberedRow[]) => [...new Set(rows.map(({ dayNumber }) => dayNumber))];

/**
 * Returns the date in an invoice's number as an integer in the form YYMMDD, so that dates can be compared. Returns 0 if there is
 * no date.
 */
function invoiceDay({ patientInvoiceNumber }: NumberedRow): number {
  const [, day, month, year] = /-(\d\d)(\d\d)(\d\d)-/.exec(patientInvoiceNumber) ?? [];
  return Number(`${year}${month}${day}`) || 0;
}
