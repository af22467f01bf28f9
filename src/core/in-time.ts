import { setTimeout as wait } from 'node:timers/promises';

/** What the work answers, or null when it takes longer; then it goes on, and its outcome matters to nobody. */
export async function inTime<Answer>(work: Promise<Answer>, ms: number): Promise<Answer | null> {
  const answered = new AbortController();
  try {
    return await Promise.race([work, wait(ms, null, { signal: answered.signal })]);
  } finally {
    answered.abort();
  }
}
