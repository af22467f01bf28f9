import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { problemText } from '../../records/office-problems.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';

/** The lists that entries choose from, for people who make some. */
export function useEntrySetup(api: Pick<Bridge, 'invoicingSetup'>, wanted: boolean) {
  const { answer, refusal, readAgain } = useAnswer(wanted ? 'setup' : null, async () => ({ setup: await api.invoicingSetup() }));
  return {
    /** Undefined until it is read, null while this computer holds none. */
    setup: answer?.setup,
    problem: refusal === null ? null : problemText(refusal, ENTRY_PROBLEMS),
    reload: readAgain,
  };
}

/** Whether this computer has a cash drawer; false until that is known. */
export const useIsCounter = (api: Pick<Bridge, 'isCounter'>): boolean =>
  useAnswer('counter', () => api.isCounter()).answer ?? false;
