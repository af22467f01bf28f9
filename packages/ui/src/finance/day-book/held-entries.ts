// The expense and income entries stored on this computer, and which of them the server doesn't have yet.
import type { VoucherEntry } from '@orvane/application';
import type { DayBookLine, DayBookReport } from '@orvane/contracts';
import { DAY_MS, parseDay, utcMs } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { formatDay } from '@orvane/templates/table';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemText } from '../../records/office-problems.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import type { DayRange } from '../report-days.ts';

const MOST_DAYS = 62;

/** Lists the days to load, oldest first. For a long range, only the last 62 days are listed. */
export function daysOf({ from, to }: DayRange): string[] {
  const { year, month, day } = parseDay(to);
  const last = utcMs(year, month, day);
  return Array.from({ length: MOST_DAYS }, (_, back) => new Date(last - back * DAY_MS).toISOString().slice(0, 10))
    .filter(one => one >= from)
    .reverse();
}

/** Returns the first day whose entries are loaded. It is later than the first selected day if the range is too long. */
export const firstLoadedDay = (range: DayRange): string => daysOf(range)[0] ?? range.from;

/**
 * Says which of the selected days are missing from this computer's entries, and labels their totals. Returns null if no day is
 * missing. `completeFrom` is the day since which this computer has all entries, or null if it has all.
 */
export function describeMissingDays(
  range: DayRange,
  completeFrom: string | null,
): { notice: string; totalsLabel: string } | null {
  const first = firstLoadedDay(range);
  if (completeFrom !== null && first < completeFrom) {
    return { notice: `Entries from before ${formatDay(completeFrom)} may be missing on this computer.`, totalsLabel: 'Total' };
  }
  if (first === range.from) return null;
  const days = `${formatDay(first)} to ${formatDay(range.to)}`;
  return {
    notice: `Only the last ${MOST_DAYS} days are listed and added up here: ${days}. For earlier days, choose a range that ends earlier.`,
    totalsLabel: `Total since ${formatDay(first)}`,
  };
}

export const detailsOf = ({ payee, note }: Pick<VoucherEntry, 'payee' | 'note'>): string => joinWithDots(payee, note);

/** Returns true if a line can be voided or corrected in the day book, the lab's list of income and expenses. */
export const isCorrectableDayBookLine = ({ kind }: Pick<DayBookLine, 'kind'>): boolean =>
  kind === 'expense' || kind === 'income' || kind === 'vendor-payment';

/**
 * Returns the entries that the server didn't have yet when it made its list of income and expenses. Entries that were voided
 * before they were sent are left out.
 */
export function unsentOf(
  entries: readonly VoucherEntry[],
  { days, voided, countedElsewhere }: Pick<DayBookReport, 'days' | 'voided' | 'countedElsewhere'>,
): VoucherEntry[] {
  const lines = [...days.flatMap(day => day.lines), ...voided];
  const held = new Set([...lines.flatMap(({ refs }) => refs), ...countedElsewhere]);
  return entries.filter(entry => entry.void === null && !held.has(entry.id));
}

/**
 * Returns the original days of the late entries that can be corrected or voided. The server counts late entries on a later day,
 * because their month was already closed. This computer stores them under the original day, and needs that day to find them.
 */
export const originalDaysOfLateEntries = ({ days }: Pick<DayBookReport, 'days'>): string[] =>
  days.flatMap(({ lines }) => lines.flatMap(line => (line.late && isCorrectableDayBookLine(line) ? [line.late.belongsDay] : [])));

const NO_ENTRIES: readonly VoucherEntry[] = [];

/** Loads this computer's expenses and income for the given days. The old entries stay until the new ones have loaded. */
export function useLocalEntries(api: Pick<Bridge, 'entriesForDay'>, days: readonly string[], round: number) {
  const once = [...new Set(days)];
  const read = async () => (await Promise.all(once.map(day => api.entriesForDay(day)))).flat();
  const { last, refusal, readAgain } = useAnswer(once.join(' '), read, round);
  return {
    entries: last ?? NO_ENTRIES,
    problem: refusal === null ? null : problemText(refusal, ENTRY_PROBLEMS),
    reload: readAgain,
  };
}
