/*
 * Checks logins made while the lab's server can't be reached: who gets in, with which error code
 * others are refused, and how long each check is delayed. Before each test a user logs in online
 * and out again, which stores the password hash and login time that later offline checks need. The
 * tests then log in through the session manager, move the clock or change the store, and compare
 * the recorded waits, work and audit entries.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { ASHA, BINU, type Desk, openDesk, outcomeOf } from '../../test/sessions.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

let desk: Desk;
beforeEach(async () => {
  desk = openDesk();
  desk.saveStaffList('1');
  await desk.loginOnline(ASHA);
  desk.sessions.logout();
  // Entries from the setup would otherwise show up in the exact audit comparisons below.
  desk.audit.length = 0;
});
afterEach(() => desk.close());

const login = (username: string, password: string) => outcomeOf(desk.sessions.login(username, password));
const rightLogin = () => login('Asha', ASHA.password);
const wrongLogins = async (times: number) => {
  // Even turns use unknown names and odd turns a known one, so the expected waits only fit if all
  // names share one count.
  for (let n = 0; n < times; n++) expect(await login(n % 2 ? 'asha' : `stranger ${n}`, 'guess')).toBe('INVALID_LOGIN');
};

describe('an offline login', () => {
  test('gives the permissions of the staff list, and no access to the lab’s server', async () => {
    await desk.loginOnline(ASHA);
    expect(await rightLogin()).toBe('ok');
    expect(desk.sessions.state()).toMatchObject({
      user: { staffId: ASHA.staffId, name: 'ASHA', permissions: ['patients.read'], offline: true },
      labs: [],
      actingLabId: null,
    });
    expect(await outcomeOf(desk.sessions.pickLab('any'))).toBe('NEEDS_ONLINE_LOGIN');
    expect(desk.audit).toEqual([`staff-login.offline ${ASHA.staffId}`]);
  });

  test('waits longer after each failure past the fifth, for any user name, until 15 minutes pass without a failure', async () => {
    await wrongLogins(13);
    // Failures 1 to 5 cost nothing. The sixth waits 2 ** 1 = 2 seconds and the tenth 32. The
    // eleventh would wait 64, but the limit is 60.
    const growing = [2, 4, 8, 16, 32, 60, 60, 60].map(seconds => seconds * 1000);
    expect(desk.waits).toEqual(growing);
    // The right password waits too, and doesn't reset the count of failures.
    expect([await rightLogin(), await rightLogin()]).toEqual(['ok', 'ok']);
    expect(desk.waits).toEqual([...growing, 60_000, 60_000]);

    desk.clock.time += 15 * MINUTE - 1;
    expect(await rightLogin()).toBe('ok');
    expect(desk.waits).toHaveLength(11);
    // The right logins didn't move the time of the last failure, so this millisecond completes the
    // 15 minutes. The next five failures count from one again and add no wait.
    desk.clock.time += 1;
    await wrongLogins(5);
    expect(desk.waits).toHaveLength(11);
  });

  test('counts every failure, even if several logins run at once or the program restarts', async () => {
    const pinLogin = (username: string) => outcomeOf(desk.sessions.loginWithPin(username, '1111'));
    // Each attempt reads the count and later saves it plus one. The shared offline queue keeps
    // these steps apart, so the sixth attempt waits 2 seconds.
    await Promise.all([login('a', 'guess'), pinLogin('b'), login('c', 'guess'), pinLogin('d'), pinLogin('e'), pinLogin('asha')]);
    expect(desk.waits).toEqual([2000]);
    desk.restart();
    await login('asha', 'guess');
    expect(desk.waits).toEqual([2000, 4000]);
  });

  test.each([
    ['one name', () => 'asha'],
    ['many names', (n: number) => `stranger ${n}`],
  ])('works again right after a hundred attempts at once for %s', async (_, nameOf) => {
    const tries = Array.from({ length: 100 }, (_, n) => login(nameOf(n), 'guess'));
    // The queue is full, so this login is refused. Once the attempts are through, the next login works.
    expect(await rightLogin()).toBe('TOO_MANY_ATTEMPTS');
    await Promise.all(tries);
    expect(await rightLogin()).toBe('ok');
    // Six of the hundred attempts were checked, and the sixth waited 2 seconds. The right login is
    // then the seventh attempt and waits 4.
    expect(desk.waits).toEqual([2000, 4000]);
  });

  test('does the same work for an unknown user name as for a wrong password', async () => {
    const workOf = async (username: string) => {
      desk.work.length = 0;
      expect(await login(username, 'guess')).toBe('INVALID_LOGIN');
      return [...desk.work];
    };
    await wrongLogins(5);
    const known = await workOf('asha');
    const unknown = await workOf('stranger');
    expect(known.filter(step => step === 'verify')).toHaveLength(1);
    // The known name is the sixth failure and the unknown one the seventh, so only the length of
    // the wait may differ.
    expect(unknown).toEqual(known.map(step => step.replace('wait 2000', 'wait 4000')));
    expect(desk.audit.slice(-2)).toEqual([`staff-login.failed ${ASHA.staffId}`, 'staff-login.failed']);
  });

  test.each<[string, string, (desk: Desk) => void]>([
    [
      'someone deactivated',
      'CONNECT_TO_LOG_IN',
      ({ saveStaffList }) => saveStaffList('2', { asha: { deactivatedAt: '2026-11-08T08:00:00Z' } }),
    ],
    [
      'someone who left the list',
      'CONNECT_TO_LOG_IN',
      ({ saveStaffList }) => saveStaffList('2', { asha: { id: BINU.staffId.replace(/2$/, '9') } }),
    ],
    ['no staff list', 'CONNECT_TO_LOG_IN', ({ store }) => store.db.exec('DELETE FROM directory_staff')],
    [
      'the last moment of the offline days',
      'ok',
      ({ clock }) => {
        clock.time += 7 * DAY;
      },
    ],
    [
      'a moment later',
      'CONNECT_TO_LOG_IN',
      ({ clock }) => {
        clock.time += 7 * DAY + 1;
      },
    ],
    [
      'a clock 9 minutes behind',
      'ok',
      ({ clock }) => {
        clock.time -= 9 * MINUTE;
      },
    ],
    [
      'a clock 11 minutes behind',
      'CLOCK_BEHIND',
      ({ clock }) => {
        clock.time -= 11 * MINUTE;
      },
    ],
  ])('with %s: the right password returns %s, a wrong one only INVALID_LOGIN', async (_, outcome, change) => {
    // This earlier failure shows that the right password clears the user's count even if the login
    // is then refused, because the offline rules are checked last.
    await desk.store.logins.addPasswordFailure(ASHA.staffId);
    change(desk);
    expect(await login('asha', 'guess')).toBe('INVALID_LOGIN');
    expect(await rightLogin()).toBe(outcome);
    expect(desk.sessions.state().status).toBe(outcome === 'ok' ? 'active' : 'logged-out');
    expect(await desk.store.logins.byUsername('asha')).toMatchObject({ passwordFailures: 0 });
  });

  test('is refused after the clock was set back to gain more offline days', async () => {
    desk.clock.time += 7 * DAY;
    expect(await rightLogin()).toBe('ok');
    // Day 1 is within the offline days again, but the login on day 7 was saved as the latest time
    // seen.
    desk.clock.time -= 6 * DAY;
    expect(await rightLogin()).toBe('CLOCK_BEHIND');
  });

  test('refuses unknown user names even if hashing failed when the program started', async () => {
    desk.during.hash = () => {
      throw new Error('out of memory');
    };
    // The hash for unknown names is computed when the session manager is created, so the restart
    // must come after hashing is made to fail.
    desk.restart();
    expect([await login('stranger', 'guess'), await rightLogin()]).toEqual(['INVALID_LOGIN', 'ok']);
  });

  test('completes for any user name, so that no name can block later logins', async () => {
    // A login holds the queue of its name while it waits for the offline queue. If a typed name
    // could equal that queue's key, the login would wait for itself forever.
    expect(await login('\0offline-login', 'guess')).toBe('INVALID_LOGIN');
    expect(await rightLogin()).toBe('ok');
  });

  test('is refused if the computer was locked during the check', async () => {
    // The password is right, but the login compares the session generation from its start with the
    // current one before it makes the user active.
    desk.during.check = () => desk.sessions.lock();
    expect(await rightLogin()).toBe('NOT_LOGGED_IN');
    expect(desk.sessions.state().status).toBe('logged-out');
  });
});
