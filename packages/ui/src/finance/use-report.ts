import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import { useNewest } from '../reading/use-newest.ts';
import { problemText } from '../records/problems.ts';
import type { RefusalWords } from '../words/refusal.ts';

export const REPORT_PROBLEMS: RefusalWords = {
  OFFLINE: 'Reports need the internet. Connect, then try again.',
  NEEDS_ONLINE_LOGIN: 'Reports need the internet, and your online login has ended. Log out and log in online.',
  FORBIDDEN: 'You don’t have permission to read this report. Ask an administrator.',
  INVALID_REQUEST: 'Those days can’t be read. Check the range and try again.',
};

export const OFFLINE_LOGIN = 'Reports need the internet. You logged in offline: log out and log in online to read them.';

type ReportOptions = {
  /** The report is read from the lab's server. */
  online: boolean;
  loggedInOffline: boolean;
  /** A change of it alone reads again quietly, with the report left on the screen: a count moved by syncs and saves. */
  softKey?: string | number;
};

type Report<Data> = { data: Data | null; problem: string | null };

/** One report of a screen. `key` names what is read, such as its days; null while there is nothing to read. */
export function useReport<Data>(
  shell: Pick<ShellLink, 'reportReadProblem'>,
  key: string | null,
  load: () => Promise<Data>,
  { online, loggedInOffline, softKey }: ReportOptions,
): Report<Data> & { reload: () => void } {
  const [report, setReport] = useState<Report<Data>>({ data: null, problem: null });
  const latest = useRef({ shell, load });
  latest.current = { shell, load };
  const begin = useNewest();

  const read = useCallback(
    async (soft: boolean) => {
      // Also a reading that asks nothing drops the answers still on their way.
      const isNewest = begin();
      const offLimits = key !== null && online && loggedInOffline;
      setReport(({ data }) => ({ data: soft ? data : null, problem: offLimits ? OFFLINE_LOGIN : null }));
      if (key === null || offLimits) return;
      try {
        const data = await latest.current.load();
        if (!isNewest()) return;
        setReport({ data, problem: null });
        latest.current.shell.reportReadProblem(false);
      } catch (error) {
        if (!isNewest()) return;
        setReport({ data: null, problem: problemText(error, REPORT_PROBLEMS) });
        latest.current.shell.reportReadProblem(true);
      }
    },
    [key, online, loggedInOffline, begin],
  );

  const lastRead = useRef<typeof read>(null);
  // Before the page is painted, so that no report stands under days that it does not show.
  useLayoutEffect(() => {
    const soft = lastRead.current === read;
    lastRead.current = read;
    read(soft);
  }, [read, softKey]);

  return { ...report, reload: () => read(false) };
}
