/*
 * Drives the sessions of a freshly opened desk through logins, locks, lab changes, required
 * password changes and logouts, and checks what state, token and generation remain. Tests swap
 * functions on `desk.gateway` for ones they control, often with promises settled by hand, so that
 * a lock or another login falls between a request and its answer. The order of those steps is the
 * point of such tests: settling a promise earlier would remove the overlap. `outcomeOf` turns a
 * call into a string, 'ok' or an error code, while `desk.ended`, `desk.work` and `desk.audit`
 * record side effects in order.
 */
import { DomainError } from '@orvane/domain';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { ASHA, BINU, type Desk, LAB, OTHER_LAB, openDesk, outcomeOf } from '../../test/sessions.ts';
import { AccessError, type LoginAnswer } from '../index.ts';

let desk: Desk;
beforeEach(() => {
  desk = openDesk();
  desk.saveStaffList('1');
});
afterEach(() => desk.close());

const MINUTE = 60_000;
/**
 * A function rather than a constant, because `desk` is assigned anew before each test and would
 * still be undefined when the module loads.
 */
const online = () => desk.answerFor(ASHA);
/**
 * Never settles. A call that waited for it would run into the test's timeout, so a prompt refusal
 * proves that `authenticated` did not depend on a response.
 */
const { promise: never } = Promise.withResolvers<never>();

describe('an online login', () => {
  test('uses the server’s name and permissions for the user until a new staff list is saved', async () => {
    const { sessions } = desk;
    await desk.loginOnline({ ...ASHA, username: 'ASHA' });
    expect(sessions.state()).toMatchObject({
      status: 'active',
      user: { name: 'ASHA at the server', permissions: ['patients.write'], offline: false, pinSet: false },
      lockMinutes: 15,
      labs: [{ name: 'City' }, { name: 'Beach' }],
      companyAdmin: true,
    });
    desk.saveStaffList('2');
    expect(sessions.current()).toMatchObject({ name: 'ASHA', permissions: ['patients.read'], offline: false });
    // The tokens of the desk read 'token 1', 'token 2' and so on, so searching the serialized
    // state finds a leaked value as well as a property with that name.
    expect(JSON.stringify(sessions.state())).not.toContain('token');
  });

  test('is stored for offline use but refused if the computer was locked before the server responded', async () => {
    const answer = Promise.withResolvers<LoginAnswer>();
    desk.gateway.login = () => answer.promise;
    const login = outcomeOf(desk.sessions.login(ASHA.username, ASHA.password));
    // Nobody is active yet, but the lock must still count: the login was started before it, so its
    // answer may no longer open a session.
    desk.sessions.lock();
    // 14:00 at +05:30 is 08:30 UTC, which is the value expected in the store below. The login is
    // refused, yet its record is saved.
    answer.resolve({ ...online(), profile: { ...online().profile, serverTime: '2026-11-08T14:00:00+05:30' } });
    expect(await login).toBe('NOT_LOGGED_IN');
    expect(desk.sessions.state().status).toBe('logged-out');
    expect(await desk.store.logins.byUsername('asha')).toMatchObject({
      staffId: ASHA.staffId,
      // The server's time is stored because it is behind this computer's clock.
      lastOnlineLoginAt: '2026-11-08T08:30:00.000Z',
    });
  });

  test('is refused if another user’s login finished first', async () => {
    const answers = { asha: Promise.withResolvers<LoginAnswer>(), binu: Promise.withResolvers<LoginAnswer>() };
    desk.gateway.login = ({ username }) => (username === 'asha' ? answers.asha : answers.binu).promise;
    const logins = [ASHA, BINU].map(({ username, password }) => outcomeOf(desk.sessions.login(username, password)));
    // Binu's answer arrives first although Asha's request was sent first. Asha's late answer must
    // then fail instead of replacing the active user.
    answers.binu.resolve(desk.answerFor(BINU));
    expect(await logins[1]).toBe('ok');
    answers.asha.resolve(desk.answerFor(ASHA));
    expect(await logins[0]).toBe('NOT_LOGGED_IN');
    expect(desk.sessions.current()).toMatchObject({ staffId: BINU.staffId });
  });

  test('is refused if a new staff list has deactivated the user meanwhile', async () => {
    // Saving the list inside the gateway call places the deactivation after the request has
    // started and before its answer is handled. The answer already carries a token, so
    // `desk.ended` must contain it: a refused login may not leave its server session open.
    desk.gateway.login = async () => {
      desk.saveStaffList('2', { asha: { deactivatedAt: '2026-11-08T08:00:00Z' } });
      return desk.answerFor(ASHA);
    };
    expect(await outcomeOf(desk.sessions.login(ASHA.username, ASHA.password))).toBe('CONNECT_TO_LOG_IN');
    expect(desk.sessions.state()).toMatchObject({ status: 'logged-out', lockedUsers: [] });
    expect(desk.ended).toEqual(['token 1']);
  });

  test.each(['INVALID_LOGIN', 'NO_LAB_ACCESS', 'TOO_MANY_ATTEMPTS', 'BUSY', 'INVALID_REQUEST'] as const)(
    'that the server refuses with %s is not tried offline',
    async code => {
      // Leaves a login on this computer that an offline attempt could use. Without it, the missing
      // 'verify' below would prove little.
      await desk.loginOnline(ASHA);
      desk.gateway.login = () => Promise.reject(new AccessError(code));
      desk.work.length = 0;
      expect(await outcomeOf(desk.sessions.login(ASHA.username, ASHA.password))).toBe(code);
      expect(desk.work).not.toContain('verify');
    },
  );
});

describe('a request to the lab’s server', () => {
  const ended = () => Promise.reject(new AccessError('NEEDS_ONLINE_LOGIN'));

  test('lets the user continue offline if the server has ended the session', async () => {
    const { sessions } = desk;
    // With nobody logged in, the caller gets NOT_LOGGED_IN and not the code with which the request
    // itself rejects.
    expect(await outcomeOf(sessions.authenticated(ended))).toBe('NOT_LOGGED_IN');
    await desk.loginOnline(ASHA);
    const generation = sessions.generation();
    // An unrelated error passes through unchanged and costs the user nothing: the company admin
    // right, which depends on the online session, is still there afterwards.
    await expect(sessions.authenticated(() => Promise.reject(new Error('a fault')))).rejects.toThrow('a fault');
    expect(sessions.isCompanyAdmin()).toBe(true);

    expect(await outcomeOf(sessions.authenticated(ended))).toBe('NEEDS_ONLINE_LOGIN');
    // The fields tied to the online session are taken out here, and the rest stays in `state` so
    // that the absence of `homeLabId` can be checked as well.
    const { labs, actingLabId, user, ...state } = sessions.state();
    expect([labs, actingLabId, user?.offline, sessions.isCompanyAdmin(), sessions.token()]).toEqual([
      [],
      null,
      true,
      false,
      null,
    ]);
    expect(state).not.toHaveProperty('homeLabId');
    // Falling back to offline keeps the generation, unlike a lock or logout, because the same user
    // simply carries on.
    expect(sessions.generation()).toBe(generation);
    expect(() => sessions.labs()).toThrow('NEEDS_ONLINE_LOGIN');
    expect(await outcomeOf(sessions.authenticated(() => never))).toBe('NEEDS_ONLINE_LOGIN');
  });

  test.each(['lock', 'logout'] as const)('made before a %s and a new login does not change that login', async leave => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    const report = Promise.withResolvers<never>();
    const choice = Promise.withResolvers<ReturnType<typeof profileAt>>();
    desk.gateway.pickLab = () => choice.promise;
    // Both calls start under token 1 and are still open when the user leaves and logs in again
    // with token 2. Their late results belong to the old login, so neither the rejection nor the
    // chosen lab may touch the new one, even though the lab change itself reports 'ok'.
    const calls = [outcomeOf(sessions.authenticated(() => report.promise)), outcomeOf(sessions.pickLab(OTHER_LAB))];
    sessions[leave]();
    await desk.loginOnline(ASHA);
    const state = sessions.state();

    report.reject(new AccessError('NEEDS_ONLINE_LOGIN'));
    choice.resolve(profileAt(OTHER_LAB));
    expect(await Promise.all(calls)).toEqual(['NEEDS_ONLINE_LOGIN', 'ok']);
    expect(sessions.state()).toEqual(state);
    expect([sessions.token(), desk.ended]).toEqual(['token 2', ['token 1']]);
  });

  test('changes the lab of the online screens, also after a lock', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    desk.gateway.pickLab = async () => profileAt(OTHER_LAB);
    await sessions.pickLab(OTHER_LAB);
    sessions.lock();
    await sessions.unlockWithPassword(ASHA.staffId, ASHA.password);
    expect(sessions.state()).toMatchObject({ actingLabId: OTHER_LAB, user: { offline: false } });
  });

  // In both cases the request may have taken effect before the failure, so the lab on the server
  // is unknown. The session is ended rather than kept with screens that might show one lab while
  // the server uses another.
  test.each([
    ['got no response', new AccessError('OFFLINE')],
    ['failed on the server', new DomainError('SERVER_ERROR', 'SERVER_ERROR')],
  ])('needs a new online login if a change of the lab %s, because the server may use either lab', async (_, error) => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    desk.gateway.pickLab = () => Promise.reject(error);
    expect(await outcomeOf(sessions.pickLab(OTHER_LAB))).toBe('NEEDS_ONLINE_LOGIN');
    expect(await outcomeOf(sessions.authenticated(() => never))).toBe('NEEDS_ONLINE_LOGIN');
    expect([sessions.state().user?.offline, sessions.isAway(), desk.ended]).toEqual([true, false, ['token 1']]);
    await desk.loginOnline(ASHA);
    expect(await outcomeOf(sessions.authenticated(async () => {}))).toBe('ok');
  });

  // Here the server's lab is still known: it refused the change, the request is marked by the
  // second argument of `AccessError` as made without a connection, or both possible results are
  // the same lab. The token therefore stays usable, and `pickLab` reports the original code.
  test.each([
    ['the server refuses another lab', OTHER_LAB, new AccessError('NO_LAB_ACCESS')],
    ['another lab is chosen without a connection', OTHER_LAB, new AccessError('OFFLINE', true)],
    ['the connection is lost while the open lab is chosen again', LAB, new AccessError('OFFLINE')],
  ])('stays possible if %s, also after a lock', async (_, labId, error) => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    desk.gateway.pickLab = () => Promise.reject(error);
    expect(await outcomeOf(sessions.pickLab(labId))).toBe(error.code);
    sessions.lock();
    await sessions.unlockWithPassword(ASHA.staffId, ASHA.password);
    expect(await outcomeOf(sessions.authenticated(async () => {}))).toBe('ok');
  });

  test('needs a new online login if the user locked the computer during a slow change of the lab', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    const choice = Promise.withResolvers<ReturnType<typeof profileAt>>();
    desk.gateway.pickLab = () => choice.promise;
    const change = outcomeOf(sessions.pickLab(OTHER_LAB));
    // Goes through the whole path again: lock, unlock as Asha, then a request to the server. The
    // last step shows whether her online session survived.
    const unlock = async () => {
      sessions.lock();
      await sessions.unlockWithPassword(ASHA.staffId, ASHA.password);
      return outcomeOf(sessions.authenticated(async () => {}));
    };
    // The change has no answer yet, so unlocking cannot tell which lab the server uses. Token 1 is
    // ended instead of being taken up again.
    expect([await unlock(), desk.ended]).toEqual(['NEEDS_ONLINE_LOGIN', ['token 1']]);

    sessions.lock();
    await desk.loginOnline(BINU);
    const binu = sessions.state();
    // Asha's answer arrives while Binu is active with token 2. It must not alter his state, and it
    // comes too late to restore Asha's online session, as the next unlock shows.
    choice.resolve(profileAt(OTHER_LAB));
    await change;
    expect([sessions.state(), sessions.token()]).toEqual([binu, 'token 2']);
    expect([await unlock(), sessions.isAway()]).toEqual(['NEEDS_ONLINE_LOGIN', false]);
  });

  test('that finds the login ended makes a running change of the lab fail too, even if the server accepts the change', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    const choice = Promise.withResolvers<ReturnType<typeof profileAt>>();
    desk.gateway.pickLab = () => choice.promise;
    const change = outcomeOf(sessions.pickLab(OTHER_LAB));
    // Awaited before the lab answer is released, so the session is already known to be ended when
    // the server's acceptance comes in. Applying that acceptance would bring back online data
    // without a valid login.
    await outcomeOf(sessions.authenticated(ended));
    choice.resolve(profileAt(OTHER_LAB));
    expect(await change).toBe('NEEDS_ONLINE_LOGIN');
  });

  test('reaches the lab that the user sees, even if the lab was chosen twice at the same time', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    const first = Promise.withResolvers<void>();
    let labOnServer = LAB;
    desk.gateway.pickLab = async (_, labId) => {
      // The first request reaches the server late.
      if (labId === LAB) await first.promise;
      labOnServer = labId;
      return profileAt(labId);
    };
    const choices = [sessions.pickLab(LAB), sessions.pickLab(OTHER_LAB)];
    // Gives queued promise callbacks time to run while the first request is held. If the second
    // request did not wait, it would set `labOnServer` now and the first would then overwrite it
    // with `LAB`, leaving the screen and the server on different labs.
    await new Promise(setImmediate);
    first.resolve();
    await Promise.all(choices);
    expect([sessions.state().actingLabId, labOnServer]).toEqual([OTHER_LAB, OTHER_LAB]);
  });

  test('needs a new online login if the user chose the open lab during a change, and that response was lost', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    desk.gateway.pickLab = async (_, labId) => {
      // The server has changed the lab back, but the response doesn't arrive.
      if (labId === LAB) throw new AccessError('OFFLINE');
      return profileAt(labId);
    };
    // `LAB` is open when the second choice is made, but `OTHER_LAB` is open by the time that
    // choice is sent. A lost response is therefore ambiguous, unlike the case above where the open
    // lab is chosen with no change running.
    const choices = [outcomeOf(sessions.pickLab(OTHER_LAB)), outcomeOf(sessions.pickLab(LAB))];
    expect(await Promise.all(choices)).toEqual(['ok', 'NEEDS_ONLINE_LOGIN']);
    expect(sessions.token()).toBe(null);
  });

  // Defined after the tests that use it, which works because their callbacks run once the
  // `describe` body has finished. A `test.each` table is built earlier and could not call it.
  const profileAt = (actingLabId: string) => ({ ...online().profile, actingLabId });
});

describe('a password change that the server requires', () => {
  const askForChange = async (changeToken: string) => {
    desk.gateway.login = async () => ({ status: 'password-change-required', changeToken });
    // The exact comparison also ensures that the change token stays inside the sessions and is not
    // handed to the caller.
    expect(await desk.sessions.login('asha', 'first')).toEqual({ status: 'password-change-required' });
    expect(desk.sessions.state().status).toBe('logged-out');
  };
  const change = () => outcomeOf(desk.sessions.changeRequiredPassword('first', 'second password'));

  // The limit is inclusive: 600,000 ms is accepted and 600,001 ms is not. A clock set back beyond
  // the same distance is refused too, so turning it back cannot prolong the permission.
  test.each([
    ['10 minutes later', 10 * MINUTE, 'ok'],
    ['after more than 10 minutes', 10 * MINUTE + 1, 'NOT_LOGGED_IN'],
    ['with the clock set back', -10 * MINUTE - 1, 'NOT_LOGGED_IN'],
  ])('may be made %s: %s', async (_, later, outcome) => {
    await askForChange('change 1');
    desk.gateway.changePassword = async () => {};
    desk.clock.time += later;
    expect(await change()).toBe(outcome);
    // Returns the clock to the moment of the request. The second try still fails, since a
    // completed change is used up and an expired one does not revive.
    desk.clock.time -= later;
    expect(await change()).toBe('NOT_LOGGED_IN');
  });

  // The steps are wrapped in functions because the table is built before `beforeEach` has opened a
  // desk.
  test.each<[string, () => unknown]>([
    ['a lock', () => desk.sessions.lock()],
    ['a logout', () => desk.sessions.logout()],
    ['another login', () => desk.loginOnline(BINU)],
  ])('can be tried again after a failure, but not after %s', async (_, end) => {
    await askForChange('change 1');
    desk.gateway.changePassword = () => Promise.reject(new AccessError('PASSWORD_UNCHANGED'));
    expect([await change(), await change()]).toEqual(['PASSWORD_UNCHANGED', 'PASSWORD_UNCHANGED']);
    await end();
    expect(await change()).toBe('NOT_LOGGED_IN');
  });

  test('stays possible when an earlier one completes', async () => {
    await askForChange('change 1');
    const sent: string[] = [];
    const answer = Promise.withResolvers<void>();
    desk.gateway.changePassword = token => {
      sent.push(token);
      return answer.promise;
    };
    const first = change();
    // Replaces the pending change while the first is still being sent. When the first completes,
    // it may clear its own request only; otherwise 'change 2' would be lost and the last call
    // would fail.
    await askForChange('change 2');
    answer.resolve();
    expect([await first, await change(), sent]).toEqual(['ok', 'ok', ['change 1', 'change 2']]);
  });
});

describe('the logged-in users', () => {
  test('are logged out one by one while someone is active, and all at once on the lock screen', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    sessions.lock();
    await desk.loginOnline(BINU);
    expect(sessions.state()).toMatchObject({ status: 'active', lockedUsers: [{ staffId: ASHA.staffId, pinSet: false }] });
    sessions.logout();
    expect(sessions.state()).toMatchObject({ status: 'locked', user: null, lockedUsers: [{ staffId: ASHA.staffId }] });
    await desk.loginOnline(BINU);
    sessions.lock();
    const generation = sessions.generation();
    sessions.logout();
    expect(sessions.state()).toMatchObject({ status: 'logged-out', lockedUsers: [] });
    expect(sessions.generation()).toBeGreaterThan(generation);
    // Asha holds token 1 and Binu tokens 2 and 3. Logging out the active Binu ends 2 and leaves
    // Asha locked; logging out on the lock screen then ends 1 and 3 together.
    expect(desk.ended).toEqual(['token 2', 'token 1', 'token 3']);
    expect(desk.audit).toEqual([`staff-session.locked ${ASHA.staffId}`, `staff-session.locked ${BINU.staffId}`]);
  });

  test('are logged out as soon as a new staff list has deactivated them', async () => {
    const { sessions } = desk;
    await desk.loginOnline(ASHA);
    const generation = sessions.generation();
    desk.saveStaffList('2', { asha: { deactivatedAt: '2026-11-08T08:00:00Z' } });
    expect(sessions.state()).toMatchObject({ status: 'logged-out', user: null });
    expect(sessions.generation()).toBeGreaterThan(generation);
    expect(desk.ended).toEqual(['token 1']);
  });

  // A setting of zero does not switch locking off but gives five minutes, while one minute is
  // taken as it is.
  test.each([
    [0, 5],
    [1, 1],
  ])('with a setting of %i minutes, are locked after %i', (lockMinutes, minutes) => {
    desk.saveStaffList('2', {}, { lockMinutes });
    expect(desk.sessions.state().lockMinutes).toBe(minutes);
  });

  test('a lock without an active user still cancels pending logins', () => {
    const generation = desk.sessions.generation();
    desk.sessions.lock();
    expect(desk.sessions.generation()).toBeGreaterThan(generation);
    // The generation rises although no user was locked, so there is nothing to record in the
    // audit.
    expect(desk.audit).toEqual([]);
  });
});
