/*
 * Checks the limited wait before a lock or reload on fake timers, so that seconds pass without
 * real waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { delayLockAndReloadFor, waitBrieflyForRunningSaves } from './wait-briefly-for-running-saves.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** Returns whether the wait for running saves ends within this time. */
async function goesOnWithin(ms: number): Promise<boolean> {
  let isOver = false;
  waitBrieflyForRunningSaves().then(() => {
    isOver = true;
  });
  await vi.advanceTimersByTimeAsync(ms);
  return isOver;
}

test('locking the window waits for the last save to succeed or fail, but for three seconds at most', async () => {
  expect(await goesOnWithin(0)).toBe(true);
  const save = Promise.withResolvers<void>();
  delayLockAndReloadFor(save.promise);
  // The first wait is still open after 2000 ms. The second call starts a new wait with its own
  // limit, which 3000 ms just reach.
  expect([await goesOnWithin(2000), await goesOnWithin(3000)]).toEqual([false, true]);
  save.reject(new Error('INTERNAL'));
  expect(await goesOnWithin(0)).toBe(true);
});
