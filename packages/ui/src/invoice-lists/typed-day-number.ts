// Finds invoices by a typed day number, such as "R1-003". Day numbers start again each day.
import { DAY_MS, readDayNumber } from '@orvane/domain';

/**
 * Whether a text is a day number (an invoice's number within its day) such as "R1-003", or only its last digits. More than three
 * digits alone aren't accepted, because they may belong to a phone number.
 */
export const isDayNumber = (typed: string): boolean => readDayNumber(typed) !== null || /^\d{1,3}$/.test(typed);

type Numbered = { dayNumber: string };

/** Returns all rows that a typed short number, such as "R1-003", can mean. The computer's code, "R1", may be left out. */
export function findByDayNumber<Row extends Numbered>(typed: string, rows: readonly Row[]): Row[] {
  const text = typed.trim();
  const wanted = readDayNumber(text) ?? (/^\d+$/.test(text) ? { code: null, sequence: Number(text) } : null);
  if (!wanted) return [];
  return rows.filter(({ dayNumber }) => {
    const read = readDayNumber(dayNumber);
    return read?.sequence === wanted.sequence && (wanted.code === null || read.code === wanted.code);
  });
}

/**
 * Users may mean an unpaid invoice, a report or a sample of an earlier day by its short number if it is at most this many days old.
 * Older ones don't count, because after some months nearly every number has one.
 */
const RECENT_DAYS = 7;

/**
 * Whether the user may mean unfinished work of `day` by its short number, and not the invoice of `today`. If this computer's clock is
 * slow, `day` may be later than `today`.
 */
export const isRecent = (day: string, today: string, maxDays = RECENT_DAYS): boolean =>
  day !== today && Date.parse(today) - Date.parse(day) <= maxDays * DAY_MS;
