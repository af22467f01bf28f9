import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useOneAtATime } from './use-one-at-a-time.ts';

export type Attempt = ReturnType<typeof useAttempt>;

/** One request at a time, with the words that the front desk and the bench have for its refusal: the screen's own first. */
export const useAttempt = (specific: RefusalWords = {}, underWay?: string) =>
  useOneAtATime(error => problemOf(error, specific), underWay);
