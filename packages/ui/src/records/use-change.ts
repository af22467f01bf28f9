import { useOneAtATime } from '../saving/use-one-at-a-time.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { problemText } from './office-problems.ts';

/**
 * One change on the server at a time. `onFailure` is the screen's `noteFailure`, null where a refusal leaves its changes on;
 * `specific` are its own words.
 */
export function useChange(onFailure: ((error: unknown) => void) | null, specific: RefusalWords = {}) {
  const { run, ...rest } = useOneAtATime(error => problemText(error, specific));
  return {
    ...rest,
    run: (event: Parameters<typeof run>[0], work: () => Promise<unknown>) => run(event, work, onFailure ?? undefined),
  };
}
