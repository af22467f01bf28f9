import { useAttempt } from '../saving/use-attempt.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { problemText } from './office-problems.ts';

/**
 * Sends changes to the server, one at a time. `onFailure` is called with each error. It is usually the page's `noteFailure`,
 * which disables changes while the server can't be reached. `specific` contains the page's own error messages.
 */
export function useChange(onFailure: ((error: unknown) => void) | null, specific: RefusalWords = {}) {
  const { run, submit, ...rest } = useAttempt(error => problemText(error, specific));
  return {
    ...rest,
    run: (work: () => Promise<unknown>) => run(work, onFailure ?? undefined),
    submit: (event: Parameters<typeof submit>[0], work: () => Promise<unknown>) => submit(event, work, onFailure ?? undefined),
  };
}
