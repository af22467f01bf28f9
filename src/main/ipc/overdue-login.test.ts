/*
 * Tests logging in and unlocking after the computer's clock has moved far ahead. A new back end is
 * opened and activated before each test, and only `Date` is faked, so the clock can jump by months
 * while timers and promises run as usual.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEMO_PASSWORD } from '../../../dev/lab-server/src/demo/index.ts';
import { openBackEnd, type TestBackEnd } from './test/back-end.ts';

const DAY_MS = 86_400_000;
const PIN = '2468';

let backEnd: TestBackEnd;
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  backEnd = await openBackEnd();
  await backEnd.activate();
});
afterEach(async () => {
  vi.useRealTimers();
  await backEnd.close();
});

const stateNow = async () => (await backEnd.api.sessionState()).status;

test('after months of sleep, a user who logs in stays locked until the next sync is complete', async () => {
  const { api, login } = backEnd;
  vi.setSystemTime(Date.now() + 200 * DAY_MS);
  await expect(api.login('anjali', 'a wrong password')).rejects.toThrow('INVALID_LOGIN');
  expect(await stateNow()).toBe('logged-out');

  await login('anjali');
  const { lockedUsers } = await api.sessionState();
  expect(lockedUsers).toMatchObject([{ name: expect.any(String) }]);
  // The check above has already made sure that there is exactly one locked user. The fallback only
  // satisfies the type checker.
  const staffId = lockedUsers[0]?.staffId ?? '';
  await api.unlockWithPassword(staffId, DEMO_PASSWORD);
  // The correct password is accepted without an error, but the state stays 'locked' because no
  // sync has been completed since the jump.
  expect(await stateNow()).toBe('locked');

  await api.syncNow();
  await api.unlockWithPassword(staffId, DEMO_PASSWORD);
  expect(await stateNow()).toBe('active');

  await api.setPin(PIN, DEMO_PASSWORD);
  await api.lock();
  // A gap of three days after a sync is short enough for the PIN alone to unlock.
  vi.setSystemTime(Date.now() + 3 * DAY_MS);
  await api.unlockWithPin(staffId, PIN);
  expect(await stateNow()).toBe('active');
});
