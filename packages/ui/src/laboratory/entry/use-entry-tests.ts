import type { LabTestView } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { entryProblem } from './save-words.ts';

/** A test as read; a later reading of it is shown afresh. */
export type ReadTest = { view: LabTestView; reading: number };

/** The tests of an entry, read once; each can be read afresh by itself. */
export function useEntryTests(api: Pick<Bridge, 'test'>, labTestIds: readonly string[]) {
  const [tests, setTests] = useState<readonly ReadTest[] | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const beginReading = useNewestRequest();

  const ids = labTestIds.join();
  useEffect(() => {
    const isNewest = beginReading();
    setTests(null);
    setProblem(null);
    Promise.all(ids.split(',').map(id => api.test(id))).then(
      views => isNewest() && setTests(views.map(view => ({ view, reading: 0 }))),
      error => isNewest() && setProblem(entryProblem(error)),
    );
  }, [api, ids, beginReading]);

  const underWay = useRef(new Set<string>());
  /** What is on screen of the test stays when it can't be read. */
  const readAgain = useCallback(
    async (labTestId: string) => {
      // The answer to a second press would take away what is typed after the first one.
      if (underWay.current.has(labTestId)) return;
      underWay.current.add(labTestId);
      try {
        const view = await api.test(labTestId);
        setTests(
          now => now?.map(test => (test.view.labTestId === labTestId ? { view, reading: test.reading + 1 } : test)) ?? null,
        );
      } catch (error) {
        setProblem(entryProblem(error));
      }
      underWay.current.delete(labTestId);
    },
    [api],
  );
  return { tests, problem, readAgain };
}
