// Finds a row of the screen "By run" by a typed day number, such as "R1-003". Rows of different days can have the same number.
import type { RunTest } from '@orvane/application';
import { readDayNumber } from '@orvane/domain';
import { findByDayNumber, isRecent } from '../../invoice-lists/typed-day-number.ts';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { shortDay } from '../../words/time-text.ts';
import { TO_ENTER } from '../entry/entry-stages.ts';

type NumberedRow = Pick<RunTest, 'dayNumber' | 'day' | 'stage'>;

/**
 * Returns the rows that the user may mean by a typed number. These are today's rows, and those of the last week that still wait for
 * results. All other rows only count if there are none of these.
 */
function findRowsMeant<Row extends NumberedRow>(rows: readonly Row[], typed: string): Row[] {
  const named = findByDayNumber(typed, rows);
  const today = currentLabDay();
  const likely = named.filter(({ day, stage }) => day === undefined || (TO_ENTER.has(stage) && isRecent(day, today)));
  return likely.length > 0 ? likely : named;
}

/**
 * Returns the index of the row that the user means by a typed number, such as "R1-007" or only "7". Returns -1 if there is no such
 * row, or if the user may mean several.
 */
export function rowOfDayNumber(rows: readonly NumberedRow[], typed: string): number {
  const [row, ...others] = findRowsMeant(rows, typed);
  return row && others.length === 0 ? rows.indexOf(row) : -1;
}

/** Like `rowOfDayNumber`, but returns -1 if the row is of an earlier day. The user must be told this before typing a value. */
export function findTodaysRow(rows: readonly NumberedRow[], typed: string): number {
  const index = rowOfDayNumber(rows, typed);
  return rows[index]?.day ? -1 : index;
}

/** Returns a message that says why a typed number led to no row. */
export function explainUnmatchedDayNumber(rows: readonly NumberedRow[], typed: string): string {
  const number = typed.trim();
  const meant = findRowsMeant(rows, typed);
  const last = meant.at(-1);
  if (!last) return `No row of this run has day number ${number}.`;
  if (meant.length === 1) {
    const why = last.day ? `is from ${shortDay(last.day)}, not from today` : 'was collected meanwhile';
    return `${last.dayNumber} ${why}. Press Enter again to go there.`;
  }
  const isOnlyToday = meant.every(({ day }) => day === undefined);
  const names = meant.map(({ dayNumber, day }) => {
    if (day) return `${dayNumber} from ${shortDay(day)}`;
    return isOnlyToday ? dayNumber : `today’s ${dayNumber}`;
  });
  const isCodeEnough = new Set(meant.map(({ dayNumber }) => dayNumber)).size === meant.length;
  const advice = isCodeEnough
    ? `Type the code too, such as ${readDayNumber(last.dayNumber)?.code}-${number}.`
    : 'Click the right one.';
  return `${number} can be ${names.slice(0, -1).join(', ')} or ${names.at(-1)}. ${advice}`;
}
