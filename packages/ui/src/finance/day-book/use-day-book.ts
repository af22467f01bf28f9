// Loads the day book, a list of the lab's income and expenses, for the selected days. The data comes from the server and from
// this computer.
import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { codeOf } from '../../words/refusal.ts';
import type { DayRange } from '../report-days.ts';
import { NO_DAYS } from '../use-days-answer.ts';
import { useReport } from '../use-report.ts';
import { findLatestClosedMonth } from './find-latest-closed-month.ts';
import { daysOf, originalDaysOfLateEntries, unsentOf, useLocalEntries } from './held-entries.ts';
import { wholeMonthOf } from './months.ts';
import { useShownMonth } from './use-shown-month.ts';

export type DayBookSource = {
  api: Pick<Bridge, 'dayBook' | 'moneyMonths' | 'closedMonth' | 'entriesForDay'>;
  shell: ShellLink;
  /** Whether the user may load the day book from the server. It lists all income and expenses of the lab, including sales. */
  seesSales: boolean;
  /** Whether the user has switched from this computer's own lab to another lab's data. */
  away: boolean;
  loggedInOffline: boolean;
};

/** Loads the day book from the server, and the entries stored on this computer. Everything reloads when `round` changes. */
export function useDayBook(source: DayBookSource, range: DayRange | null, round: number) {
  const { api, shell, seesSales, away, loggedInOffline } = source;
  const isServerless = !away && (!seesSales || loggedInOffline);
  const shownDays = range && `${range.from}..${range.to}`;
  const book = useReport(shell, isServerless ? null : shownDays, () => api.dayBook(range ?? NO_DAYS), {
    online: true,
    loggedInOffline,
    softKey: round,
  });
  const { data: report, refusal } = book;
  const isUnreachable = !away && codeOf(refusal) === 'OFFLINE';

  const shownMonth = wholeMonthOf(range);
  const readsMonths = !isServerless && !loggedInOffline;
  const months = useAnswer(readsMonths ? 'months' : null, () => api.moneyMonths(), `${round} ${shownMonth}`);
  const month = useShownMonth(api, months, shownMonth);

  const days = away || !range ? [] : daysOf(range);
  const shown = useLocalEntries(api, days, round);
  const entries = shown.entries.filter(({ labBusinessDay: day }) => range && range.from <= day && day <= range.to);
  const lateDays = away || !report ? [] : originalDaysOfLateEntries(report).filter(day => !days.includes(day));
  const late = useLocalEntries(api, lateDays, round);

  return {
    book,
    month,
    closedThrough: findLatestClosedMonth(months),
    /** The entries of the selected days that are stored on this computer. */
    entries,
    /**
     * Used to find the entry that belongs to a line of the day book. Contains `entries` and the late entries, which are listed on
     * a later day because their month was already closed. Entries are loaded by whole days, so other entries of a late entry's
     * original day are included too.
     */
    held: [...entries, ...late.entries],
    /** The entries that aren't in the report and its totals, because they haven't been sent to the server yet. */
    unsent: report ? unsentOf(entries, report) : [],
    entriesProblem: shown.problem ?? late.problem,
    readEntriesAgain() {
      shown.reload();
      late.reload();
    },
    /** Whether only this computer's entries can be shown, because the server's report isn't available. */
    isLocalOnly: isServerless || isUnreachable,
    isUnreachable,
  };
}
