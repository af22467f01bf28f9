import { useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import { useNewest } from '../reading/use-newest.ts';
import { codeOf, type RefusalWords } from '../words/refusal.ts';
import { type CutOff, cutOffOf, problemText } from './office-problems.ts';

/** Why a screen's changes are off. */
export type ChangesOffCause = CutOff | 'OFFLINE_LOGIN';

export type AdminData<Data> = {
  /** What the server last answered; null until a read succeeded. No change alters it, only a new read. */
  data: Data | null;
  /** Why the last read failed. */
  problem: string | null;
  canChange: boolean;
  changesOff: ChangesOffCause | null;
  /** Gives what was read, or null when that failed; overtaken by a newer reading, it waits for that one. */
  reload: () => Promise<Data | null>;
  /**
   * A change refused for want of the server turns all changes off until a read reaches it again. One that the server may have
   * made all the same is followed by a read.
   */
  noteFailure: (error: unknown) => void;
};

type Read<Data> = { data: Data | null; problem: string | null; cutOff: CutOff | null };

/** A screen's records as the lab's server holds them. Without a shell a failed reading is told on the screen alone. */
export function useAdminData<Data>(
  shell: Pick<ShellLink, 'reportReadProblem'> | null,
  loggedInOffline: boolean,
  load: () => Promise<Data>,
  specific: RefusalWords = {},
): AdminData<Data> {
  const [{ data, problem, cutOff }, setRead] = useState<Read<Data>>({ data: null, problem: null, cutOff: null });
  const latest = useLatest({ shell, load, specific });
  const begin = useNewest();
  const newest = useRef<Promise<Data | null>>(null);

  const reload = useCallback((): Promise<Data | null> => {
    // The server would refuse everyone who logged in offline.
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
        const refused = { problem: problemText(error, latest.current.specific), cutOff: cutOffOf(error) };
        setRead(before => ({ ...before, ...refused }));
        latest.current.shell?.reportReadProblem(true);
        return null;
      }
    }
    // Its own again only once the screen has gone.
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
      const code = cutOffOf(error);
      if (code) setRead(before => ({ ...before, cutOff: code }));
      // Only the answer may have been lost: whoever tries again sees first what was made.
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
