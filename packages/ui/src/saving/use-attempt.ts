import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import type { SaveDetails } from './running-saves.ts';
import { useOneAtATime } from './use-one-at-a-time.ts';

export type Attempt = ReturnType<typeof useAttempt>;

/**
 * Runs one request at a time and stores its error message. Messages in `specific` replace the usual ones for the same error
 * codes.
 */
export const useAttempt = (specific: RefusalWords = {}, save?: SaveDetails | null) =>
  useOneAtATime(error => problemOf(error, specific), save);
