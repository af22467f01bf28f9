import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useOneAtATime } from './use-one-at-a-time.ts';

export type Attempt = ReturnType<typeof useAttempt>;

/**
 * Sends one request at a time and returns its error message. `specific` contains the page's own messages. They replace the common
 * messages for the same error codes.
 */
export const useAttempt = (specific: RefusalWords = {}, underWay?: string) =>
  useOneAtATime(error => problemOf(error, specific), underWay);
