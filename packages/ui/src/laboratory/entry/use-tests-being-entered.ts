import type { LabTestView } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { entryProblem } from './save-words.ts';

/** A test, and the number of its reloads so far. After each reload, the screen shows the saved values and discards typed text. */
export type ReadTest = { view: LabTestView; reading: number };

/** Loads the tests whose results are being entered. They are loaded together once, and each can be reloaded separately. */
export function useTestsBeingEntered(api: Pick<Bridge, 'test'>, labTestIds: readonly string[]) {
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
  /** Reads one test again. If that fails, the values on the screen stay. */
  const readAgain = useCallback(
    async (labTestId: string) => {
      // If the test is already being reloaded, a second request is ignored. Its response would discard what the user has typed
      // since the first response.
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
