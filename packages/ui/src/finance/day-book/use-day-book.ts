// What the day book of the chosen days is made of: the server's report, and the entries that this computer holds.
import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { codeOf } from '../../words/refusal.ts';
import type { DayRange } from '../report-days.ts';
import { NO_DAYS } from '../use-days-answer.ts';
import { useReport } from '../use-report.ts';
import { closedThrough } from './closed-through.ts';
import { daysOf, lateEntryDays, notHeldOf, unsentOf, useLocalEntries } from './held-entries.ts';
import { usePlaces } from './kept-places.ts';
import { wholeMonthOf } from './months.ts';
import { useShownMonth } from './use-shown-month.ts';

export type DayBookSource = {
  api: Pick<Bridge, 'dayBook' | 'moneyMonths' | 'closedMonth' | 'entriesForDay'>;
  shell: ShellLink;
  /** The lab's server answers this person's day book. */
  seesSales: boolean;
  /** The person acts for another lab than this computer's own. */
  away: boolean;
  loggedInOffline: boolean;
};

/** Each new `round` reads all of it again. */
export function useDayBook(source: DayBookSource, range: DayRange | null, round: number) {
  const { api, shell, seesSales, away, loggedInOffline } = source;
  const isServerless = !away && (!seesSales || loggedInOffline);
  const shownDays = range && `${range.from}..${range.to}`;
  const places = usePlaces(shownDays);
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
  const lateDays = away || !report ? [] : lateEntryDays(report).filter(day => !days.includes(day));
  const late = useLocalEntries(api, lateDays, round);
  const held = [...entries, ...late.entries];
  for (const entry of held) if (!entry.void) places.seenLive.add(entry.id);

  return {
    book,
    month,
    closedThrough: closedThrough(months),
    places,
    /** The entries of these days that this computer holds. */
    entries,
    /** Also those of the days that late entries belong to. */
    held,
    /** Of the entries, those that the server's report lacks; none until that is read. */
    notHeld: report ? notHeldOf(entries, report) : [],
    /** How many of them its totals lack: a voided one counts nowhere. */
    unsentCount: report ? unsentOf(entries, report).length : 0,
    entriesProblem: shown.problem ?? late.problem,
    readEntriesAgain() {
      shown.reload();
      late.reload();
    },
    /** These entries are all that can be shown. */
    isLocalOnly: isServerless || isUnreachable,
    isUnreachable,
  };
}
