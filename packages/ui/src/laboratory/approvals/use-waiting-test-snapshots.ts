import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useRef, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { PROBLEMS } from './approval-problems.ts';

export type WaitingTest = { labTestId: string; shortCode: string; dayNumber: string };

/** Returns the submitted tests of these invoices. They wait for an approver. */
export const waitingTests = (lines: readonly Pick<WorkInvoiceLine, 'dayNumber' | 'tests'>[]): WaitingTest[] =>
  lines.flatMap(({ dayNumber, tests }) =>
    tests.filter(({ stage }) => stage === 'submitted').map(({ labTestId, shortCode }) => ({ labTestId, shortCode, dayNumber })),
  );

type Read = { view: LabTestView } | { refusal: string };

type Reads = ReadonlyMap<string, Read>;

/**
 * Reads the tests that wait for approval. The values on the screen stay the same until `readAgain` is called, so that they don't
 * change just before the user approves them.
 */
export function useWaitingTestSnapshots(api: Pick<Bridge, 'test'>, waiting: readonly WaitingTest[]) {
  const [reads, setReads] = useState<Reads>(new Map());
  const held = useRef(reads);
  const begin = useNewestRequest();
  const ids = waiting.map(({ labTestId }) => labTestId).join('\n');

  const read = useCallback(
    async (kept: Reads) => {
      const isNewest = begin();
      const found = await Promise.all(
        ids.split('\n').map(async (id): Promise<[string, Read | null]> => {
          const before = kept.get(id);
          return [id, before && 'view' in before ? before : await readWaiting(api, id)];
        }),
      );
      if (!isNewest()) return;
      held.current = new Map(found.flatMap(([id, one]) => (one ? [[id, one]] : [])));
      setReads(held.current);
    },
    [api, ids, begin],
  );

  useLayoutEffect(() => {
    // Forgets the tests that no longer wait. If one of them is submitted again, it must appear with its new values.
    const waiting = new Set(ids.split('\n'));
    const forget = (reads: Reads) => new Map([...reads].filter(([id]) => waiting.has(id)));
    held.current = forget(held.current);
    setReads(forget);
    if (ids !== '') read(held.current);
  }, [read, ids]);

  const shown = waiting.flatMap(({ labTestId }) => {
    const one = reads.get(labTestId);
    return one && 'view' in one ? one.view : [];
  });
  const refused = waiting.flatMap(test => {
    const one = reads.get(test.labTestId);
    return one && 'refusal' in one ? { ...test, refusal: one.refusal } : [];
  });
  // The list of waiting tests may change while a request is running, so `readAgain` uses the latest list.
  const latest = useLatest({ ids, read });
  function readAgain() {
    // Clears the stored tests, so that the reload doesn't reuse outdated ones.
    held.current = new Map();
    if (latest.current.ids !== '') latest.current.read(held.current);
  }
  return { shown, refused, readAgain };
}

/** Reads a test. Returns null if the test no longer waits for an approver. */
async function readWaiting(api: Pick<Bridge, 'test'>, labTestId: string): Promise<Read | null> {
  try {
    const view = await api.test(labTestId);
    return view.state.stage === 'submitted' ? { view } : null;
  } catch (error) {
    return { refusal: problemOf(error, PROBLEMS) };
  }
}
