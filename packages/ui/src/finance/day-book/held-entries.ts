// The expense and income entries that this computer holds, among them those that the server doesn't have yet.
import type { VoucherEntry } from '@orvane/application';
import type { DayBookReport } from '@orvane/contracts';
import { DAY_MS, parseDay, utcMs } from '@orvane/domain';
import { useCallback, useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';
import { problemText } from '../../records/problems.ts';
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

/** Told by the ids that the report holds anywhere, also of voided lines and of entries that count on another day. */
export function unsentOf(
  entries: readonly VoucherEntry[],
  { days, voided, countedElsewhere }: Pick<DayBookReport, 'days' | 'voided' | 'countedElsewhere'>,
): VoucherEntry[] {
  const lines = [...days.flatMap(day => day.lines), ...voided];
  const held = new Set([...lines.flatMap(({ refs }) => refs), ...countedElsewhere]);
  return entries.filter(entry => entry.void === null && !held.has(entry.id));
}

/** The days that late entries belong to: a slip in one of them is mended from the line that it has today. */
export const lateEntryDays = ({ days }: Pick<DayBookReport, 'days'>): string[] =>
  days.flatMap(({ lines }) => lines.flatMap(line => (line.late && isEntryLine(line) ? [line.late.belongsDay] : [])));

/** Reads the entries of these days, and again whenever `version` changes; until then and after a failure the last ones stay. */
export function useLocalEntries(api: Pick<Bridge, 'entriesForDay'>, days: readonly string[], version: number) {
  const [entries, setEntries] = useState<readonly VoucherEntry[]>([]);
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewest();
  const key = [...new Set(days)].join(' ');

  const reload = useCallback(async () => {
    const isNewest = begin();
    try {
      const read = await Promise.all(key ? key.split(' ').map(day => api.entriesForDay(day)) : []);
      if (!isNewest()) return;
      setEntries(read.flat());
      setProblem(null);
    } catch (error) {
      if (isNewest()) setProblem(problemText(error, ENTRY_PROBLEMS));
    }
  }, [api, key, begin]);

  // A change of the version alone reads again.
  useEffect(() => {
    reload();
  }, [reload, version]);

  return { entries, problem, reload };
}
