import { useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { codeOf, type RefusalWords } from '../words/refusal.ts';
import { type CutOff, connectionOrLoginErrorOf, problemText } from './office-problems.ts';

/** The reason why changes are disabled on a page. */
export type ChangesOffCause = CutOff | 'OFFLINE_LOGIN';

export type AdminData<Data> = {
  /**
   * The data from the last successful read, or null before the first one. After saving a change, call `reload` to update the
   * data.
   */
  data: Data | null;
  /** The error message of the last read, or null if it succeeded. */
  problem: string | null;
  canChange: boolean;
  changesOff: ChangesOffCause | null;
  /** Reloads the data and returns it, or null if that failed. If a newer reload has started, its result is returned. */
  reload: () => Promise<Data | null>;
  /** Call this when a change failed. If the server can't be used at the moment, changes are disabled until a read succeeds. */
  noteFailure: (error: unknown) => void;
};

type Read<Data> = { data: Data | null; problem: string | null; cutOff: CutOff | null };

/**
 * Loads a page's records from the lab's server. If this fails, `problem` contains the error message. The status bar also shows an
 * error, unless `shell` is null.
 */
export function useAdminData<Data>(
  shell: Pick<ShellLink, 'reportReadProblem'> | null,
  loggedInOffline: boolean,
  load: () => Promise<Data>,
  specific: RefusalWords = {},
): AdminData<Data> {
  const [{ data, problem, cutOff }, setRead] = useState<Read<Data>>({ data: null, problem: null, cutOff: null });
  const latest = useLatest({ shell, load, specific });
  const begin = useNewestRequest();
  const newest = useRef<Promise<Data | null>>(null);

  const reload = useCallback((): Promise<Data | null> => {
    // After an offline login the server would refuse every request.
    if (loggedInOffline) return Promise.resolve(null);
    const isNewest = begin();
    async function read(): Promise<Data | null> {
      try {
        const answer = await latest.current.load();
        if (!isNewest()) return overtaken();
        setRead({ data: answer, problem: null, cutOff: null });
        latest.current.shell?.reportReadProblem(false);
        return answer;
      } catch (error) {
        if (!isNewest()) return overtaken();
        const refused = { problem: problemText(error, latest.current.specific), cutOff: connectionOrLoginErrorOf(error) };
        setRead(before => ({ ...before, ...refused }));
        latest.current.shell?.reportReadProblem(true);
        return null;
      }
    }
    // Called if a newer reload has started or the page was closed. Returns the result of the newer reload, or null if there is
    // none.
    const overtaken = () => (newest.current === reading ? null : newest.current);
    const reading = read();
    newest.current = reading;
    return reading;
  }, [latest, loggedInOffline, begin]);

  useEffect(() => {
    reload();
  }, [reload]);

  const noteFailure = useCallback(
    (error: unknown) => {
      const code = connectionOrLoginErrorOf(error);
      if (code) setRead(before => ({ ...before, cutOff: code }));
      // The server may have made the change in spite of this error. The reload shows whether it did, before the user tries again.
      else if (codeOf(error) === 'SERVER_ERROR') reload();
    },
    [reload],
  );

  const isRead = data !== null && problem === null;
  return {
    data,
    problem,
    canChange: isRead && cutOff === null,
    changesOff: (isRead ? cutOff : null) ?? (loggedInOffline ? 'OFFLINE_LOGIN' : null),
    reload,
    noteFailure,
  };
}
