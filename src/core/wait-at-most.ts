import { setTimeout as wait } from 'node:timers/promises';

/**
 * Returns the result of `work`, or null if `work` takes longer than `ms` milliseconds. In that case `work` continues, and its
 * result is ignored.
 */
export async function waitAtMost<Answer>(work: Promise<Answer>, ms: number): Promise<Answer | null> {
  const answered = new AbortController();
  try {
    return await Promise.race([work, wait(ms, null, { signal: answered.signal })]);
  } finally {
    answered.abort();
  }
}
