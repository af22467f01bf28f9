import { setTimeout as wait } from 'node:timers/promises';

/** Returns the result of `work`, or null after `ms` milliseconds. `work` isn't stopped. */
export async function waitAtMost<Answer>(work: Promise<Answer>, ms: number): Promise<Answer | null> {
  const answered = new AbortController();
  try {
    return await Promise.race([work, wait(ms, null, { signal: answered.signal })]);
  } finally {
    answered.abort();
  }
}
