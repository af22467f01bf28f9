import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemText } from '../../records/office-problems.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

/** Loads the categories, vendors and payment modes for the entry form, if the user may add entries. */
export function useEntrySetup(api: Pick<Bridge, 'invoicingSetup'>, wanted: boolean) {
  const { answer, refusal, readAgain } = useAnswer(wanted ? 'setup' : null, async () => ({ setup: await api.invoicingSetup() }));
  return {
    /**
     * The categories, vendors and payment modes for the entry form. Undefined while they are loading, null if this computer
     * doesn't have them yet.
     */
    setup: answer?.setup,
    problem: refusal === null ? null : problemText(refusal, ENTRY_PROBLEMS),
    reload: readAgain,
  };
}

/** Returns whether this computer has a cash drawer; false while loading. */
export const useIsCounter = (api: Pick<Bridge, 'isCounter'>): boolean =>
  useAnswer('counter', () => api.isCounter()).answer ?? false;
