/*
 * Tests the stored logins, the latest time seen and the identity of the computer, each time with a
 * new store. Failure counts and times are checked through the same methods that the application
 * calls. Only the damaged time is written directly with `setLocalState`, because
 * `advanceLatestSeen` ignores text that isn't a time.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { LATEST_SEEN_KEY, setLocalState } from './local-state.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

const login = (staffId: string, username: string, day: number) => ({
  staffId,
  username,
  passwordHash: `hash ${day}`,
  lastOnlineLoginAt: `2026-11-0${day}T09:00:00.000Z`,
});

test('an online login takes over its user name, keeps the PIN and clears failed attempts', async () => {
  const { logins } = store;
  await logins.saveOnlineLogin(login('binu', 'desk', 1));
  await logins.saveOnlineLogin(login('asha', 'asha', 2));
  await logins.setPin('asha', 'pin');
  expect([await logins.addPinFailure('asha'), await logins.addPinFailure('asha')]).toEqual([1, 2]);
  // Setting a PIN starts the count again, so the next failure is number 1 and not 3.
  await logins.setPin('asha', 'pin');
  expect(await logins.addPinFailure('asha')).toBe(1);
  expect(await logins.addPasswordFailure('asha')).toBe(1);
  // For an unknown person, counting a failure changes nothing and returns 0.
  expect([await logins.addPinFailure('nobody'), await logins.byStaffId('nobody')]).toEqual([0, null]);

  await logins.saveOnlineLogin(login('asha', 'desk', 1));
  expect(await logins.byStaffId('binu')).toBeNull();
  expect(await logins.byUsername('desk')).toEqual({
    ...login('asha', 'desk', 1),
    pinHash: 'pin',
    pinFailures: 0,
    passwordFailures: 0,
  });
  // The login of day 1 came after the one of day 2, and the time went back with it. Only
  // `advanceLatestSeen` refuses to go back.
  expect(await logins.latestSeenAt()).toBe('2026-11-01T09:00:00.000Z');
});

test('the latest time seen only moves forward', async () => {
  const { logins } = store;
  const held = '2026-11-08T09:00:00.000Z';
  // Pairs of the time passed in and the time expected afterwards. 14:29 at +05:30 is 08:59 in UTC,
  // a minute before `held`, so it changes nothing. 14:31 is 09:01 and moves the time on.
  const steps = [
    [held, held],
    ['2026-11-08T14:29:00+05:30', held],
    ['yesterday', held],
    ['2026-11-08T14:31:00+05:30', '2026-11-08T09:01:00.000Z'],
  ];
  for (const [at = '', seen] of steps) {
    await logins.advanceLatestSeen(at);
    expect(await logins.latestSeenAt(), at).toBe(seen);
  }
  // A stored text that isn't a time must not block later updates: the next valid time replaces it.
  setLocalState(store.db, LATEST_SEEN_KEY, 'damaged');
  await logins.advanceLatestSeen(held);
  expect(await logins.latestSeenAt()).toBe(held);
});

test('a computer can be activated only once', () => {
  const { labComputer } = store;
  const identity = { labComputerId: 'pc', labId: 'lab', labName: 'City Lab', labComputerToken: 'secret' };
  expect(labComputer.load()).toBeNull();
  labComputer.save(identity);
  expect(() => labComputer.save({ ...identity, labComputerId: 'other' })).toThrow('UNIQUE');
  expect(labComputer.load()).toEqual(identity);
});
