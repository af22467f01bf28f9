// Finds the invoice whose day number, such as "R1-003", was typed into the search of a list. Day numbers start again each day, so
// only an invoice of the day shown opens. It doesn't open if the user may mean an unfinished invoice of an earlier day.
import type { WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import { calendarDate, DAY_MS, readDayNumber } from '@orvane/domain';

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
 * Returns the invoice whose short number, such as "R1-003", matches the typed text. Undefined if none or several match. All
 * invoices must be of the same day, because the numbers start again each day.
 */
export function findUniqueByDayNumber<Invoice extends Numbered>(typed: string, ofDay: readonly Invoice[]): Invoice | undefined {
  const named = findByDayNumber(typed, ofDay);
  return named.length === 1 ? named[0] : undefined;
}

/**
 * Returns the invoice whose number within its day was typed, such as "R1-003" or only "3". Searches only invoices of the day
 * `page.labBusinessDay`. Undefined if none matches, if "3" matches both "R1-003" and "R2-003", or if `isFor` rejects the invoice.
 */
export function findLineByDayNumber(
  typed: string,
  page: WorkInvoicePage | null,
  isFor: (line: WorkInvoiceLine) => boolean = () => true,
): WorkInvoiceLine | undefined {
  if (!page) return undefined;
  // Searches by number first, because computing an invoice's date takes longer.
  const ofDay = findByDayNumber(typed, page.lines).filter(
    ({ placedAt }) => calendarDate(placedAt, page.timeZone) === page.labBusinessDay,
  );
  const named = findUniqueByDayNumber(typed, ofDay);
  return named && isFor(named) ? named : undefined;
}

/** Why Enter opens no invoice, although exactly one of today has the typed number. */
export const EARLIER_DAY_TOO = 'An earlier day has an invoice with this number too. Press ↑ or ↓ to choose one.';

/**
 * Users may mean an unpaid invoice, a report or a sample of an earlier day by its short number if it is at most this many days old.
 * Older ones don't count, because after some months nearly every number has one.
 */
const RECENT_DAYS = 7;

/** Whether the user may mean unfinished work of `day` by its short number, and not the invoice of `today`. */
export const isRecent = (day: string, today: string, maxDays = RECENT_DAYS): boolean =>
  day < today && Date.parse(today) - Date.parse(day) <= maxDays * DAY_MS;

type SameNumberSearch = {
  typed: string;
  page: WorkInvoicePage | null;
  /** The invoice that `findLineByDayNumber` has found. */
  numbered: WorkInvoiceLine | undefined;
  /** Whether something is still to be done for the invoice on this screen. */
  isWaiting: (line: WorkInvoiceLine) => boolean;
  /** The invoices to search. By default, these are the invoices of `page`. */
  lines?: readonly WorkInvoiceLine[] | null;
  /** How old the unfinished invoices may be, in days. By default, those of the last week count. */
  maxDays?: number | undefined;
};

/**
 * Returns `numbered` and the unfinished invoices of earlier days with the same number, if there are any. The user may mean each of
 * them. Returns an empty list if the user means `numbered`. If `page` shows an earlier day, the user has chosen that day.
 */
export function findSameNumbers({ typed, page, numbered, isWaiting, lines, maxDays }: SameNumberSearch): WorkInvoiceLine[] {
  if (!page || !numbered || page.labBusinessDay !== page.today) return [];
  const earlier = findByDayNumber(typed, lines ?? page.lines).filter(
    line => isWaiting(line) && isRecent(calendarDate(line.placedAt, page.timeZone), page.today, maxDays),
  );
  return earlier.length > 0 ? [numbered, ...earlier] : [];
}
