import type { TableLoading } from '@orvane/ui-kit';
import type { DayRange } from '../report-days.ts';
import { NO_DAYS } from '../use-days-answer.ts';
import { useReport } from '../use-report.ts';
import type { ReportProps } from './report-props.ts';

/** A report of the shared days, read from the lab's server again whenever they or `view` change; without days nothing is read. */
export function useDaysReport<Data>(
  { range, loggedInOffline, shell }: Pick<ReportProps, 'range' | 'loggedInOffline' | 'shell'>,
  load: (days: DayRange) => Promise<Data>,
  view = '',
) {
  const key = range && [range.from, range.to, view].join(' ');
  return useReport(shell, key, () => load(range ?? NO_DAYS), { online: true, loggedInOffline });
}

/** How a table waits for its report. */
export function waitingFor(
  range: DayRange | null,
  { data, problem, reload }: { data: unknown; problem: string | null; reload: () => void },
): TableLoading {
  return range !== null && data === null && problem === null && { from: 'server', onRetry: reload };
}
