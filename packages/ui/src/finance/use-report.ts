import { useState } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { useReportReadProblem } from '../reading/use-report-read-problem.ts';
import { problemText } from '../records/office-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';

export const REPORT_PROBLEMS: RefusalWords = {
  OFFLINE: 'Reports need the internet. Connect, then try again.',
  NEEDS_ONLINE_LOGIN: 'Reports need the internet, and your online login has ended. Log out and log in online.',
  FORBIDDEN: 'You don’t have permission to read this report. Ask an administrator.',
  INVALID_REQUEST: 'Those days can’t be read. Check the range and try again.',
};

const OFFLINE_LOGIN = 'Reports need the internet. You logged in offline: log out and log in online to read them.';

type ReportOptions = {
  /** Whether the report comes from the lab's server. */
  online: boolean;
  loggedInOffline: boolean;
  /** Change this value to reload the report, for example after a sync. The old report stays visible during the reload. */
  softKey?: string | number;
  /** Whether the old report also stays visible if a reload fails. */
  keepsOld?: boolean;
};

export type Report<Data> = {
  data: Data | null;
  /** When the request for `data` was sent. Null if there is no data. */
  readAt: string | null;
  /** The error message, cleared whenever a new read starts. */
  problem: string | null;
  /** The error of the last finished read, or null if it succeeded. */
  refusal: unknown;
  reload: () => void;
};

/** Loads a report for a screen. `key` identifies what is loaded, such as the selected days; null loads nothing. */
export function useReport<Data>(
  shell: Pick<ShellLink, 'reportReadProblem'>,
  key: string | null,
  load: () => Promise<Data>,
  { online, loggedInOffline, softKey, keepsOld = false }: ReportOptions,
): Report<Data> {
  const isOffLimits = online && loggedInOffline;
  const [isReading, setReading] = useState(false);
  const begin = useNewestRequest();
  async function read() {
    const isNewest = begin();
    setReading(true);
    const readAt = new Date().toISOString();
    try {
      return { data: await load(), readAt };
    } finally {
      if (isNewest()) setReading(false);
    }
  }
  const report = useAnswer(isOffLimits ? null : key, read, softKey);
  useReportReadProblem(shell, report);

  const { answer, refusal, readAgain: reload } = report;
  const words = refusal === null || isReading ? null : problemText(refusal, REPORT_PROBLEMS);
  const { data = null, readAt = null } = ((refusal === null || keepsOld) && answer) || {};
  return {
    data,
    readAt,
    problem: isOffLimits && key !== null ? OFFLINE_LOGIN : words,
    refusal,
    reload,
  };
}
