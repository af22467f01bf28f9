import type { DayBookReport } from '@orvane/contracts';
import { useCallback, useState } from 'react';
import type { DayRange } from '../report-days.ts';
import { REPORT_PROBLEMS } from '../use-report.ts';

/** What the server last answered for the days shown, and whether it could not be reached for them. */
export function useServerBook(range: DayRange | null, away: boolean) {
  const [report, setReport] = useState<DayBookReport | null>(null);
  const [isUnreachable, setUnreachable] = useState(false);
  const days = range && `${range.from}..${range.to}`;
  const [shownDays, setShownDays] = useState(days);
  if (shownDays !== days) {
    setShownDays(days);
    setReport(null);
    setUnreachable(false);
  }
  return {
    report,
    isUnreachable,
    onReport: useCallback((read: DayBookReport | null) => {
      setReport(read);
      if (read) setUnreachable(false);
    }, []),
    onProblem: useCallback(
      // Each quiet reading starts without a problem, which doesn't say yet that the server is back.
      (problem: string | null) => {
        if (problem !== null) setUnreachable(problem === REPORT_PROBLEMS.OFFLINE && !away);
      },
      [away],
    ),
  };
}
