import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useOneAtATime } from './use-one-at-a-time.ts';

export type Attempt = ReturnType<typeof useAttempt>;

/** Like `useOneAtATime`, but with the usual error messages. The page's own messages in `specific` replace them. */
export const useAttempt = (specific: RefusalWords = {}, underWay?: string) =>
  useOneAtATime(error => problemOf(error, specific), underWay);
