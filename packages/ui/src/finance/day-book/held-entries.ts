// The expense and income entries that this computer holds, among them those that the server doesn't have yet.
import type { VoucherEntry } from '@orvane/application';
import type { DayBookReport } from '@orvane/contracts';
import { DAY_MS, parseDay, utcMs } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemText } from '../../records/office-problems.ts';
import { joined } from '../../words/joined.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import type { DayRange } from '../report-days.ts';
import { isEntryLine } from './ledger-lines.ts';

const MOST_DAYS = 62;

/** The days to read, oldest first: of a long range only the last ones. */
export function daysOf({ from, to }: DayRange): string[] {
  const { year, month, day } = parseDay(to);
  const last = utcMs(year, month, day);
  return Array.from({ length: MOST_DAYS }, (_, back) => new Date(last - back * DAY_MS).toISOString().slice(0, 10))
    .filter(one => one >= from)
    .reverse();
}

export const detailsOf = ({ payee, note }: Pick<VoucherEntry, 'payee' | 'note'>): string => joined(payee, note);

type HeldByServer = Pick<DayBookReport, 'days' | 'voided' | 'countedElsewhere'>;

/** The entries that the server doesn't hold yet and that still count. */
export const unsentOf = (entries: readonly VoucherEntry[], report: HeldByServer): VoucherEntry[] =>
  notHeldOf(entries, report).filter(entry => entry.void === null);

/** Told by the ids that the report holds anywhere, also of voided lines and of entries that count on another day. */
export function notHeldOf(entries: readonly VoucherEntry[], { days, voided, countedElsewhere }: HeldByServer): VoucherEntry[] {
  const lines = [...days.flatMap(day => day.lines), ...voided];
  const held = new Set([...lines.flatMap(({ refs }) => refs), ...countedElsewhere]);
  return entries.filter(({ id }) => !held.has(id));
}

/** The days that late entries belong to: a slip in one of them is mended from the line that it has today. */
export const lateEntryDays = ({ days }: Pick<DayBookReport, 'days'>): string[] =>
  days.flatMap(({ lines }) => lines.flatMap(line => (line.late && isEntryLine(line) ? [line.late.belongsDay] : [])));

const NO_ENTRIES: readonly VoucherEntry[] = [];

/** Reads the entries of these days, and again with each new `round`; until then and after a failure the last ones stay. */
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
