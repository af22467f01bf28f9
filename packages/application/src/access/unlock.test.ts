/*
 * Checks the ways to prove who is at the computer: unlocking by PIN or password, logging in by PIN
 * without the server, setting a new PIN and confirming a sensitive step. Every test starts with
 * Asha logged in and her PIN set; most then lock or restart the desk. Failure counts are read from
 * the store, `desk.work` shows which steps ran and `desk.waits` how long they were delayed. Tests
 * move `desk.clock.time` to age a login, and hook into `desk.during` to lock the computer in the
 * middle of a check.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { SqliteSyncStore } from '../../../../src/core/repositories/sync-store.ts';
import { ASHA, BINU, type Desk, openDesk, outcomeOf } from '../../test/sessions.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const PIN = '2468';

let desk: Desk;
beforeEach(async () => {
  desk = openDesk();
  desk.saveStaffList('1');
  await desk.setPin(ASHA, PIN);
  // Drops the entries made while setting up, so that tests can compare the whole audit with their
  // own actions. Emptying the array in place keeps it the one the desk writes to.
  desk.audit.length = 0;
});
afterEach(() => desk.close());

const unlock = (pin: string) => outcomeOf(desk.sessions.unlockWithPin(ASHA.staffId, pin));
const unlockByPassword = (password: string) => outcomeOf(desk.sessions.unlockWithPassword(ASHA.staffId, password));
const pinLogin = (username: string, pin: string) => outcomeOf(desk.sessions.loginWithPin(username, pin));
/**
 * Awaits each check before starting the next. Tests of simultaneous attempts use `Promise.all`
 * instead, since this helper would hide a lost count.
 */
const outcomes = async (times: number, check: () => Promise<string>) => {
  const all: string[] = [];
  for (let n = 0; n < times; n++) all.push(await check());
  return all;
};
const failures = async () => {
  const login = await desk.store.logins.byStaffId(ASHA.staffId);
  return { pin: login?.pinFailures, password: login?.passwordFailures };
};

// Three and seven digits, a letter, digits of another script and a trailing line break are
// malformed rather than wrong. They must not use up one of the five attempts, so neither a check
// nor a step that touches failure counts may run.
test.each(['246', '2468246', '24a8', '२४६८', '2468\n'])(
  '%j is refused as a PIN without a check and does not count as a failure',
  async pin => {
    desk.work.length = 0;
    const checks = [unlock(pin), pinLogin('asha', pin), outcomeOf(desk.sessions.setPin(pin, ASHA.password))];
    expect(await Promise.all(checks)).toEqual(['INVALID_PIN', 'INVALID_PIN', 'INVALID_PIN']);
    expect(desk.work.filter(step => /verify|Failure/.test(step))).toEqual([]);
  },
);

describe('unlocking', () => {
  beforeEach(() => desk.sessions.lock());

  test.each([
    ['PIN', () => unlock(PIN)],
    ['password', () => unlockByPassword(ASHA.password)],
  ])('by %s keeps the person logged in at the lab’s server', async (_, open) => {
    expect(await open()).toBe('ok');
    expect(desk.sessions.state()).toMatchObject({ user: { name: 'ASHA', offline: false, pinSet: true }, companyAdmin: true });
    expect(desk.sessions.token()).toBe('token 1');
    expect(desk.audit.at(-1)).toBe(`staff-session.unlocked ${ASHA.staffId}`);
  });

  test('the fifth wrong PIN disables the PIN until the right password is given', async () => {
    // The first four failures return INVALID_PIN; the fifth reaches the limit and already reports
    // the PIN as unavailable.
    expect(await outcomes(5, () => unlock('1111'))).toEqual([...Array(4).fill('INVALID_PIN'), 'PIN_UNAVAILABLE']);
    expect(desk.audit.at(-1)).toBe(`staff-login-pin.disabled ${ASHA.staffId}`);
    desk.work.length = 0;
    expect(await unlock(PIN)).toBe('PIN_UNAVAILABLE');
    // A disabled PIN still costs one check, but the count stays at 5 because no further failure is
    // added. The right password then resets it, which makes the same PIN usable again.
    expect(desk.work.filter(step => /verify|addPinFailure/.test(step))).toEqual(['verify']);
    expect(await failures()).toEqual({ pin: 5, password: 0 });

    expect(await unlockByPassword(ASHA.password)).toBe('ok');
    desk.sessions.lock();
    expect(await unlock(PIN)).toBe('ok');
    expect(desk.waits).toEqual([]);
  });

  test('by password waits longer after the user’s own failures, also after a restart', async () => {
    await outcomes(7, () => unlockByPassword('guess'));
    desk.restart();
    // Forgets the delays of the seven wrong guesses, so the 8000 ms seen below belong to the right
    // password alone. The delay after a restart shows that the count comes from the store and not
    // from memory.
    desk.waits.length = 0;
    expect(await unlockByPassword(ASHA.password)).toBe('ok');
    expect(desk.waits).toEqual([8000]);
    expect(await failures()).toEqual({ pin: 0, password: 0 });
    expect(await desk.store.logins.offlineFailures()).toBeNull();
  });

  test.each([
    ['PIN', 'PIN_UNAVAILABLE', () => unlock(PIN)],
    ['password', 'CONNECT_TO_LOG_IN', () => unlockByPassword(ASHA.password)],
  ])('by %s logs out a user whose offline days are over', async (_, outcome, open) => {
    // One millisecond past seven days. Time alone does not remove the user from the locked list;
    // that happens when the right secret is given, and the server session is ended with it.
    desk.clock.time += 7 * DAY + 1;
    expect(desk.sessions.state().lockedUsers).toHaveLength(1);
    expect(await open()).toBe(outcome);
    expect(desk.sessions.state()).toMatchObject({ status: 'logged-out', lockedUsers: [] });
    expect(desk.ended).toEqual(['token 1']);
  });

  test('with a wrong password does not reveal that the offline days are over', async () => {
    desk.clock.time += 7 * DAY + 1;
    // The expiry shows only after a right password, so a guess gets the usual INVALID_LOGIN and
    // leaves the user listed.
    expect(await unlockByPassword('guess')).toBe('INVALID_LOGIN');
    expect(desk.sessions.state().lockedUsers).toHaveLength(1);
  });

  test('is refused after one check if the user has no login on this computer', async () => {
    desk.work.length = 0;
    expect(await outcomeOf(desk.sessions.unlockWithPassword(BINU.staffId, BINU.password))).toBe('INVALID_LOGIN');
    expect(await outcomeOf(desk.sessions.unlockWithPin(BINU.staffId, PIN))).toBe('PIN_UNAVAILABLE');
    // One check for the password and one for the PIN: a user without a stored login costs the same
    // check as a known one.
    expect(desk.work.filter(step => step === 'verify')).toHaveLength(2);
    expect(desk.audit.at(-1)).toBe('staff-login.failed');
  });

  test.each([
    ['PIN', () => unlock(PIN)],
    ['password', () => unlockByPassword(ASHA.password)],
    ['PIN and name', () => pinLogin('asha', PIN)],
  ])('by %s is refused if the computer was locked again during this check or the one before', async (_, open) => {
    desk.during.check = () => {
      // The hook removes itself first, so the computer is locked once, during the first check. The
      // second attempt was started before that lock and must fail as well, although nothing
      // happens during its own check.
      desk.during.check = () => {};
      desk.sessions.lock();
    };
    expect(await Promise.all([open(), open()])).toEqual(['NOT_LOGGED_IN', 'NOT_LOGGED_IN']);
    expect(desk.sessions.state().status).toBe('locked');
  });

  test('counts every wrong PIN when several are sent at once, and no right one', async () => {
    // Six right PINs in a row would exceed the limit of five if successes were counted too.
    expect(await outcomes(6, () => unlock(PIN))).toEqual(Array(6).fill('ok'));
    desk.sessions.lock();
    // If these checks overlapped, several could read the same old count and failures would be
    // lost. Taken in turn they give 1, 2, 3, 4 and 5, and the sixth finds the PIN disabled and
    // adds nothing.
    const answers = await Promise.all(Array.from({ length: 6 }, () => unlock('1111')));
    expect(answers).toEqual([...Array(4).fill('INVALID_PIN'), 'PIN_UNAVAILABLE', 'PIN_UNAVAILABLE']);
    expect(await failures()).toMatchObject({ pin: 5 });
  });

  test('by PIN and logging in by PIN allow five wrong PINs in total, even at the same time', async () => {
    await outcomes(4, () => unlock('1111'));
    // Four failures plus these two make six attempts, but the count ends at 5. Both ways in must
    // therefore share one count and wait for each other.
    await Promise.all([unlock('1111'), pinLogin('asha', '1111')]);
    expect(await failures()).toMatchObject({ pin: 5 });
  });
});

test.each([
  ['3 minutes', 3 * MINUTE, 'ok'],
  ['11 minutes', 11 * MINUTE, 'ok'],
  ['6 days', 6 * DAY, 'ok'],
  ['a year', 365 * DAY, 'PIN_UNAVAILABLE'],
])('with the clock %s behind, users can still unlock after an online login and a sync', async (_, behind, onceSetRight) => {
  desk.clock.time -= behind;
  const answer = desk.answerFor(ASHA);
  // The server has the right time, which is the slow local clock plus `behind`. Login and sync
  // thus both store a time that lies in this computer's future, and that must not lock users out.
  const serverTime = new Date(desk.clock.time + behind).toISOString();
  desk.gateway.login = async () => ({ ...answer, profile: { ...answer.profile, serverTime } });
  await desk.sessions.login(ASHA.username, ASHA.password);
  const sync = new SqliteSyncStore(desk.store.db, desk.store.unitOfWork, desk.clock, '1.0.0');
  const entries = [() => unlock(PIN), () => unlockByPassword(ASHA.password), () => pinLogin('asha', PIN)];
  for (const enter of entries) {
    await sync.setLastSyncedAt(desk.clock.now().toISOString(), serverTime);
    desk.sessions.lock();
    expect(await enter()).toBe('ok');
  }
  desk.clock.time += behind;
  // Once the clock is right, the login looks as old as the clock was behind. Six days is within
  // the seven offline days, while 365 days is not, so the PIN is refused.
  expect(await unlock(PIN)).toBe(onceSetRight);
});

describe('a login by PIN after a restart', () => {
  beforeEach(() => desk.restart());

  test('logs the user in offline', async () => {
    expect(await pinLogin('ASHA', PIN)).toBe('ok');
    expect(desk.sessions.state()).toMatchObject({ user: { staffId: ASHA.staffId, offline: true, pinSet: true }, labs: [] });
    expect(desk.audit).toEqual([`staff-login.offline ${ASHA.staffId}`]);
  });

  test('takes the same time and steps for a disabled PIN, a missing PIN and an unknown user name', async () => {
    await desk.loginOnline(BINU);
    desk.restart();
    // A login by PIN gives the same answer from the first wrong try on, whereas unlocking returns
    // INVALID_PIN four times before the PIN is disabled.
    expect(await outcomes(5, () => pinLogin('asha', '1111'))).toEqual(Array(5).fill('PIN_UNAVAILABLE'));
    expect(desk.audit.at(-1)).toBe(`staff-login-pin.disabled ${ASHA.staffId}`);
    const stepsOf = async (username: string) => {
      desk.work.length = 0;
      // Each login starts with the same number of failures, so that all wait equally long.
      await desk.store.logins.saveOfflineFailures({ count: 5, lastFailureAt: desk.clock.now().toISOString() });
      expect(await pinLogin(username, PIN)).toBe('PIN_UNAVAILABLE');
      return [...desk.work];
    };
    // The three runs must follow one another because they share `desk.work`, which `stepsOf`
    // empties at its start. Equal lists, including the wait of 2000 ms, mean that a caller cannot
    // tell the three cases apart by their duration.
    const [disabled, without, unknown] = [await stepsOf('asha'), await stepsOf('binu'), await stepsOf('stranger')];
    expect(unknown).toEqual(['byUsername', 'offlineFailures', 'wait 2000', 'verify', 'saveOfflineFailures']);
    expect([disabled, without]).toEqual([unknown, unknown]);
  });

  test('refuses a right PIN like a wrong one when the offline days are over', async () => {
    desk.clock.time += 7 * DAY + 1;
    expect(await pinLogin('asha', PIN)).toBe('PIN_UNAVAILABLE');
    // The PIN was right, so the expired login is refused without counting a failure against it.
    expect(await failures()).toMatchObject({ pin: 0 });
  });
});

describe('a new PIN', () => {
  const setPin = (password = ASHA.password) => outcomeOf(desk.sessions.setPin('9876', password));

  test('needs the password and replaces the old PIN', async () => {
    expect(await setPin('guess')).toBe('INVALID_LOGIN');
    expect(desk.audit).toEqual([]);
    // Disables the old PIN first. After the change it returns INVALID_PIN and not PIN_UNAVAILABLE,
    // which shows that setting a PIN also clears the failures.
    await outcomes(5, () => unlock('1111'));
    expect(await setPin()).toBe('ok');
    expect([await unlock(PIN), await unlock('9876')]).toEqual(['INVALID_PIN', 'ok']);
    desk.sessions.lock();
    expect(await setPin()).toBe('NOT_LOGGED_IN');
  });

  test('is reported as set, also after the next online login', async () => {
    desk.sessions.lock();
    await desk.loginOnline(BINU);
    expect(desk.sessions.state()).toMatchObject({ user: { pinSet: false }, lockedUsers: [{ pinSet: true }] });
    await desk.loginOnline(ASHA);
    expect(desk.sessions.current()).toMatchObject({ pinSet: true });
  });

  // The password check and the hashing of the new PIN both take time, so the session has to be
  // confirmed again after each, before anything is saved.
  test.each(['check', 'hash'] as const)('is not saved when the computer was locked during the %s', async moment => {
    desk.during[moment] = () => desk.sessions.lock();
    expect(await setPin()).toBe('NOT_LOGGED_IN');
    // Without this reset, the hook would lock the computer again during the unlock's own check.
    // That the old PIN opens it proves that nothing was saved.
    desk.during[moment] = () => {};
    expect(await unlock(PIN)).toBe('ok');
  });
});

describe('confirming a sensitive step', () => {
  const confirm = (secret: string) => desk.sessions.confirmSensitive(secret);

  test('accepts the PIN or the password, and returns whether it was right', async () => {
    expect([await confirm(PIN), await confirm(ASHA.password), await confirm('1111'), await confirm('guess')]).toEqual([
      true,
      true,
      false,
      false,
    ]);
    expect(desk.audit.map(line => line.split(' ')[0])).toEqual([
      'sensitive.confirmed',
      'sensitive.confirmed',
      'sensitive.refused',
      'sensitive.refused',
    ]);
    expect(await failures()).toEqual({ pin: 1, password: 1 });
  });

  test('checks digits as the PIN, and as the password only if no PIN can be used', async () => {
    const digits = { ...ASHA, password: '123456' };
    await desk.loginOnline(digits);
    // The right password fails here because it consists of digits and a PIN is usable: it is
    // checked as a PIN and counted as a PIN failure.
    expect(await confirm('123456')).toBe(false);
    expect(await failures()).toEqual({ pin: 1, password: 0 });
    desk.clock.time += 7 * DAY + 1;
    // With the offline days over, no PIN can be used, so 2468 fails while 123456 is now checked as
    // the password. Unlike unlocking, a confirmation does not log out the expired user.
    expect([await confirm(PIN), await confirm('123456')]).toEqual([false, true]);
    expect(desk.sessions.state().status).toBe('active');
  });

  test('disables a PIN that failed five times', async () => {
    await Promise.all(Array.from({ length: 5 }, () => confirm('1111')));
    expect(desk.audit).toContain(`staff-login-pin.disabled ${ASHA.staffId}`);
    expect(await confirm(PIN)).toBe(false);
  });

  test('is refused if the computer was locked during the check', async () => {
    desk.during.check = () => desk.sessions.lock();
    expect(await outcomeOf(confirm(PIN))).toBe('NOT_LOGGED_IN');
    // The second call fails for another reason than the first: the computer is already locked when
    // it starts.
    expect(await outcomeOf(confirm(PIN))).toBe('NOT_LOGGED_IN');
  });
});
