import type { PatientState } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useState } from 'react';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { currentProblem } from './conflict-words.ts';

/** The patient as the lab's server has them now, as far as that is known. */
export type CurrentVersion =
  | { known: 'server'; state: PatientState; changedBy: string | null }
  /** The server has no such patient for this lab. */
  | { known: 'never-saved' }
  /** The server has not answered: there is only this computer's copy. */
  | { known: 'saved' };

type Options = {
  api: Pick<Bridge, 'conflictCurrent'>;
  /** The change's id. */
  id: string;
  /** A new value has it read again. */
  listed: unknown;
  onUnreadable: (words: string) => void;
};

export function useCurrentVersion({ api, id, listed, onUnreadable }: Options) {
  const [current, setCurrent] = useState<CurrentVersion>({ known: 'saved' });
  const begin = useNewestRequest();
  const readCurrent = useCallback(async () => {
    const isNewest = begin();
    try {
      const answer = await api.conflictCurrent(id);
      if (isNewest()) setCurrent(answer ? { known: 'server', ...answer } : { known: 'never-saved' });
    } catch (error) {
      if (!isNewest()) return;
      setCurrent({ known: 'saved' });
      onUnreadable(currentProblem(error));
    }
  }, [api, id, begin, onUnreadable]);
  // The current version is read again whenever the list of conflicts was read.
  // biome-ignore lint/correctness/useExhaustiveDependencies: See above.
  useEffect(() => {
    readCurrent();
  }, [readCurrent, listed]);
  return { current, readCurrent };
}
