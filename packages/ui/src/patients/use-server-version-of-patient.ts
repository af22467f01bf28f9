import type { PatientState } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useState } from 'react';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { serverPatientLoadErrorText } from './conflict-words.ts';

/** The current version of the patient's record on the lab's server, as far as it is known. */
export type CurrentVersion =
  | { known: 'server'; state: PatientState; changedBy: string | null }
  /** The server has no such patient in this lab. */
  | { known: 'never-saved' }
  /** The server could not be reached, so only this computer's copy is known. */
  | { known: 'saved' };

type Options = {
  api: Pick<Bridge, 'conflictCurrent'>;
  /** The id of the refused or conflicting change. */
  changeId: string;
  /**
   * If this value changes, the server's version of the patient is loaded again. Pass the change that the server refused. Each
   * reload of the list of conflicts creates a new object for this change, so the patient is reloaded too.
   */
  reloadWhenChanged: unknown;
  onUnreadable: (words: string) => void;
};

export function useServerVersionOfPatient({ api, changeId, reloadWhenChanged, onUnreadable }: Options) {
  const [current, setCurrent] = useState<CurrentVersion>({ known: 'saved' });
  const begin = useNewestRequest();
  const readCurrent = useCallback(async () => {
    const isNewest = begin();
    try {
      const answer = await api.conflictCurrent(changeId);
      if (isNewest()) setCurrent(answer ? { known: 'server', ...answer } : { known: 'never-saved' });
    } catch (error) {
      if (!isNewest()) return;
      setCurrent({ known: 'saved' });
      onUnreadable(serverPatientLoadErrorText(error));
    }
  }, [api, changeId, begin, onUnreadable]);
  // The server's version of the patient is loaded again whenever `reloadWhenChanged` changes.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => {
    readCurrent();
  }, [readCurrent, reloadWhenChanged]);
  return { current, readCurrent };
}
