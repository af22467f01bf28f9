import type { SaveDetails } from '../saving/running-saves.ts';
import { useOneAtATime } from '../saving/use-one-at-a-time.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { problemText } from './office-problems.ts';

/**
 * Sends changes to the server, one at a time. `onFailure` is called with each error. It is usually the page's `noteFailure`,
 * which disables changes while the server can't be reached. `specific` contains the page's own error messages.
 */
export function useChange(onFailure: ((error: unknown) => void) | null, specific: RefusalWords = {}, save?: SaveDetails) {
  const { run, ...rest } = useOneAtATime(error => problemText(error, specific), save);
  return {
    ...rest,
    run: (event: Parameters<typeof run>[0], work: () => Promise<unknown>) => run(event, work, onFailure ?? undefined),
  };
}
