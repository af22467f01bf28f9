import { useCallback, useEffect, useState } from 'react';
import type { Bridge, HeldInvoicingSetup } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';
import { problemText } from '../../records/problems.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

/** Undefined until it is read, null while this computer holds none. */
type EntrySetup = HeldInvoicingSetup | null | undefined;

/** The lists that entries choose from, for people who make some. */
export function useEntrySetup(api: Pick<Bridge, 'invoicingSetup'>, wanted: boolean) {
  const [setup, setSetup] = useState<EntrySetup>();
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewest();

  const reload = useCallback(async () => {
    const isNewest = begin();
    if (!wanted) return;
    try {
      const read = await api.invoicingSetup();
      if (!isNewest()) return;
      setSetup(read);
      setProblem(null);
    } catch (error) {
      if (isNewest()) setProblem(problemText(error, ENTRY_PROBLEMS));
    }
  }, [api, wanted, begin]);

  useEffect(() => {
    reload();
  }, [reload]);
  return { setup, problem, reload };
}

/** Whether this computer has a cash drawer; false until that is known. */
export function useIsCounter(api: Pick<Bridge, 'isCounter'>): boolean {
  const [isCounter, setIsCounter] = useState(false);
  useEffect(() => {
    let isOpen = true;
    api.isCounter().then(
      answer => isOpen && setIsCounter(answer),
      () => isOpen && setIsCounter(false),
    );
    return () => {
      isOpen = false;
    };
  }, [api]);
  return isCounter;
}
