/*
 * Tests the lock for crashed pages through a complete back end, moving fake clocks instead of
 * waiting.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { openBackEnd } from './test/back-end.ts';

afterEach(() => void vi.useRealTimers());

const MINUTE = 60_000;

it('a crashed page leaves nobody logged in, and a working page is never locked because the computer slept', async () => {
  const { api, core, activate, login, close } = await openBackEnd();
  onTestFinished(close);
  await activate();
  await login('anjali');
  const { lockMinutes } = core.session.state();
  const limit = (lockMinutes + 1) * MINUTE;
  const isIn = () => core.session.state().status === 'active';

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  await api.sessionState();
  // This imitates sleep: the wall clock jumps ahead, but no timer fires and the steady clock
  // stands still. The next check finds the limit exceeded and waits once more, and the request
  // after 11 seconds cancels the lock.
  vi.setSystemTime(Date.now() + 8 * limit);
  vi.advanceTimersByTime(11_000);
  await api.sessionState();
  vi.advanceTimersByTime(limit - 1000);
  expect(isIn()).toBe(true);
  // The check at the limit, one second into this step, only starts the last wait of 10 seconds.
  // The lock follows after 11 of the 21 seconds.
  vi.advanceTimersByTime(21_000);
  expect(isIn()).toBe(false);
  expect((await api.sessionState()).status).toBe('locked');
});
