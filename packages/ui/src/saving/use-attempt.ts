import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useOneAtATime } from './use-one-at-a-time.ts';

export type Attempt = ReturnType<typeof useAttempt>;

/**
 * Returns `run`, which sends one request at a time, and `problem`, the request's error message. `specific` contains the page's
 * own messages, which replace the general ones for the same error codes. For `underWay`, see `useOneAtATime`.
 */
export const useAttempt = (specific: RefusalWords = {}, underWay?: string) =>
  useOneAtATime(error => problemOf(error, specific), underWay);
