import type { TableLoading } from '@orvane/ui-kit';
import type { DayRange } from '../report-days.ts';
import { NO_DAYS } from '../use-days-answer.ts';
import { useReport } from '../use-report.ts';
import type { ReportProps } from './report-props.ts';

/**
 * Loads a report for the selected days from the lab's server. It reloads when the days or `view` change, and loads nothing if
 * `range` is null. When `round` changes, it reloads too. The old report stays visible meanwhile, and also if this reload fails,
 * because the user didn't ask for it.
 */
export function useReportForDays<Data>(
  { range, loggedInOffline, shell }: Pick<ReportProps, 'range' | 'loggedInOffline' | 'shell'>,
  load: (days: DayRange) => Promise<Data>,
  view = '',
  round = 0,
) {
  const key = range && [range.from, range.to, view].join(' ');
  return useReport(shell, key, () => load(range ?? NO_DAYS), { online: true, loggedInOffline, softKey: round, keepsOld: true });
}

export function tableLoadingState(
  range: DayRange | null,
  { data, problem, reload }: { data: unknown; problem: string | null; reload: () => void },
): TableLoading {
  return range !== null && data === null && problem === null && { from: 'server', onRetry: reload };
}
