// Logs users in, online or offline. If the computer is locked or another user logs in during the check, the login is refused.
import type { LabChoice, SessionState, SessionUser } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { LocalAuditAction } from '../audit/index.ts';
import type { LocalLogin } from '../store/index.ts';
import { AccessError, type AccessErrorCode, isAccessError } from './access-error.ts';
import type { AuthGateway, LoginAnswer } from './auth-gateway.ts';
import { LoggedInUsers, type ServerSession, serverSession, userOf } from './logged-in-users.ts';
import { type AllowedPerson, MAX_PIN_FAILURES, type SecretCheckDeps, SecretChecks, usablePinHash } from './secret-checks.ts';
import { TaskQueues } from './task-queues.ts';

const DEFAULT_LOCK_MINUTES = 5;
/** How long the user may take to change their password after the server required it. */
const PENDING_LIMIT_MS = 10 * 60_000;
const PIN = /^[0-9]{4,6}$/;
/** The queue for all offline logins. The other queues are named after users and session tokens, which can't equal a symbol. */
const OFFLINE_TURN = Symbol('offline login');

export interface SessionDeps extends SecretCheckDeps {
  gateway: AuthGateway;
  audit?: (action: LocalAuditAction, actorId: string | null) => Promise<void>;
}

export type LoginOutcome = { status: 'ok'; user: SessionUser } | { status: 'password-change-required' };

export class SessionManager {
  readonly #deps: SessionDeps;
  readonly #people: LoggedInUsers;
  readonly #checks: SecretChecks;
  readonly #turns = new TaskQueues();
  /** Set if the server required a new password at a login. `startedAt` is the time of that login by this computer's clock. */
  #pending: { token: string; startedAt: number } | null = null;

  constructor(deps: SessionDeps) {
    this.#deps = deps;
    this.#checks = new SecretChecks(deps);
    // Logging out doesn't wait for the server, and also works offline.
    this.#people = new LoggedInUsers(deps.store, token => void deps.gateway.logout(token).catch(() => {}));
  }

  /** The user who is using the application now. Name and permissions are up to date with the staff list. */
  current(): SessionUser | null {
    return this.#people.current();
  }

  generation(): number {
    return this.#people.generation;
  }

  /** Returns a signal that aborts once the application is locked, or the active user logs out or is replaced by another user. */
  leaving(): AbortSignal {
    return this.#people.leaving;
  }

  state(): SessionState {
    const { store } = this.#deps;
    // `active` must come first: it may log the user out, which changes the values below.
    const person = this.#people.active();
    const lockedUsers = this.#people.locked();
    const lockMinutes = store.lockMinutes() ?? 0;
    return {
      status: person ? 'active' : lockedUsers.length > 0 ? 'locked' : 'logged-out',
      user: person && userOf(person),
      lockedUsers,
      lockMinutes: lockMinutes >= 1 ? lockMinutes : DEFAULT_LOCK_MINUTES,
      labFeatures: store.labFeatures(),
      ...onlineState(person?.server ?? null),
    };
  }

  isCompanyAdmin(): boolean {
    return this.#people.active()?.server?.companyAdmin ?? false;
  }

  /** Whether the active user has switched to the data of another lab. */
  isAway(): boolean {
    return this.#people.active()?.away ?? false;
  }

  /** The active user's session token at the lab's server. Null while the user is offline. */
  token(): string | null {
    return this.#people.active()?.server?.token ?? null;
  }

  labs(): LabChoice[] {
    return onlineState(this.#onlinePerson().server).labs;
  }

  /** Sends a request to the lab's server as the active user. */
  async authenticated<Answer>(call: (token: string) => Promise<Answer>): Promise<Answer> {
    const { staffId, server } = this.#onlinePerson();
    try {
      return await call(server.token);
    } catch (error) {
      // If the server has ended the session, the user continues offline. If the user has already logged in again, the new session
      // isn't affected.
      if (isAccessError(error, 'NEEDS_ONLINE_LOGIN')) this.#people.changeServerSession(staffId, server.token, null);
      throw error;
    }
  }

  /**
   * Selects the lab for all screens that load their data from the server. After some errors, or if the user locks the computer or
   * logs out before the response, it is unclear which lab the server uses. The online login then ends, so that no work is saved
   * in the wrong lab.
   */
  async pickLab(labId: string): Promise<void> {
    const { staffId, server } = this.#onlinePerson();
    const { token } = server;
    const endLoginIfUnclear = () => {
      // Choosing the open lab again changes nothing, even if the response is lost.
      if (this.#people.serverSessionOf(staffId)?.actingLabId !== labId) this.#people.endOnlineLogin(staffId, token);
    };
    // Two requests at the same time could reach the server in the wrong order.
    const pickInTurn = () =>
      this.#turns.take(token, async () => {
        const profile = await this.#deps.gateway.pickLab(token, labId);
        this.#people.changeServerSession(staffId, token, serverSession(token, profile));
      });
    const leaving = this.leaving();
    leaving.addEventListener('abort', endLoginIfUnclear);
    try {
      await this.authenticated(pickInTurn);
    } catch (error) {
      if (mayHaveWorked(error)) endLoginIfUnclear();
      if (this.#people.serverSessionOf(staffId)) throw error;
    } finally {
      leaving.removeEventListener('abort', endLoginIfUnclear);
    }
    // Another request may also have found that the login has ended.
    if (!this.#people.serverSessionOf(staffId)) throw new AccessError('NEEDS_ONLINE_LOGIN');
  }

  async login(username: string, password: string): Promise<LoginOutcome> {
    const name = username.toLowerCase();
    const started = this.generation();
    return this.#turns.take(name, async () => {
      const { store, gateway, hasher, clock } = this.#deps;
      this.#pending = null;
      const version = store.directoryVersion();
      let answer: LoginAnswer;
      try {
        answer = await gateway.login({ username: name, password });
      } catch (error) {
        if (!isAccessError(error, 'OFFLINE')) throw error;
        return { status: 'ok', user: await this.#offlineLogin(name, password, started) };
      }
      if (answer.status === 'password-change-required') {
        this.#pending = { token: answer.changeToken, startedAt: clock.now().getTime() };
        return { status: answer.status };
      }

      const { token, profile } = answer;
      const { staffId, permissions } = profile;
      // If this time were later than the computer's clock, the user couldn't log in offline.
      const loggedInAt = Math.min(Date.parse(profile.serverTime), clock.now().getTime());
      await store.saveOnlineLogin({
        staffId,
        username: name,
        passwordHash: await hasher.hash(password),
        lastOnlineLoginAt: new Date(loggedInAt).toISOString(),
      });
      const pinSet = ((await store.byStaffId(staffId))?.pinHash ?? null) !== null;
      this.#people.refuseIfOutOfDate(started);
      const server = serverSession(token, profile);
      const session = { staffId, name: profile.name, permissions, pinSet, server, profileAsOf: { version } };
      return { status: 'ok', user: this.#people.start(session, 'CONNECT_TO_LOG_IN') };
    });
  }

  /** Changes the password after the server required a new one at login. The user must then log in again with the new password. */
  async changeRequiredPassword(currentPassword: string, newPassword: string): Promise<void> {
    const pending = this.#pending;
    const now = this.#deps.clock.now().getTime();
    if (!pending || Math.abs(now - pending.startedAt) > PENDING_LIMIT_MS) {
      this.#pending = null;
      throw new AccessError('NOT_LOGGED_IN');
    }
    await this.#deps.gateway.changePassword(pending.token, currentPassword, newPassword);
    // During the request, another login may also have required a new password. `#pending` then belongs to that login, and must
    // stay.
    if (this.#pending === pending) this.#pending = null;
  }

  /** Locks the application. The user stays logged in behind the lock screen. */
  lock(): void {
    const staffId = this.#people.lock();
    this.#pending = null;
    if (staffId !== null) this.#note('staff-session.locked', staffId);
  }

  /** Logs out the active user. On the lock screen, logs out everyone. */
  logout(): void {
    this.#people.logout();
    this.#pending = null;
  }

  drop(staffId: string): void {
    this.#people.drop(staffId);
  }

  async setPin(pin: string, password: string): Promise<void> {
    const { staffId } = this.#activePerson();
    refuseUnlessPin(pin);
    const started = this.generation();
    await this.#inTurnFor(staffId, async login => {
      if (!login) throw new AccessError('NOT_LOGGED_IN');
      const right = await this.#checks.passwordAttempt(login, password);
      this.#people.refuseUnlessStillActive(started, staffId);
      if (!right) throw new AccessError('INVALID_LOGIN');
      const pinHash = await this.#deps.hasher.hash(pin);
      this.#people.refuseUnlessStillActive(started, staffId);
      await this.#deps.store.setPin(staffId, pinHash);
      this.#people.markPinSet(staffId);
      this.#note('staff-login-pin.set', staffId);
    });
  }

  async unlockWithPin(staffId: string, pin: string): Promise<SessionUser> {
    refuseUnlessPin(pin);
    const started = this.generation();
    return this.#inTurnFor(staffId, async login => {
      const person = login && (await this.#checks.offlineRules(login));
      if (person?.allowed === false) this.drop(staffId);
      const pinHash = usablePinHash(login);
      if (!login || !person?.allowed || pinHash === null) {
        await this.#checks.dummyVerify(pin);
        throw new AccessError('PIN_UNAVAILABLE');
      }
      const { right, failures } = await this.#checks.pinAttempt(staffId, pinHash, pin);
      if (!right) {
        this.#noteWrongPin(staffId, failures);
        throw new AccessError(failures < MAX_PIN_FAILURES ? 'INVALID_PIN' : 'PIN_UNAVAILABLE');
      }
      return this.#resume(login, person, started, 'PIN_UNAVAILABLE', 'staff-session.unlocked');
    });
  }

  async unlockWithPassword(staffId: string, password: string): Promise<SessionUser> {
    const started = this.generation();
    return this.#inTurnFor(staffId, async login => {
      const right = login ? await this.#checks.passwordAttempt(login, password) : await this.#checks.dummyVerify(password);
      if (!login || !right) {
        this.#note('staff-login.failed', login && staffId);
        throw new AccessError('INVALID_LOGIN');
      }
      const person = await this.#checks.offlineRules(login);
      if (!person.allowed) {
        this.drop(staffId);
        throw new AccessError(person.refusal);
      }
      return this.#resume(login, person, started, 'CONNECT_TO_LOG_IN', 'staff-session.unlocked');
    });
  }

  /**
   * Logs a user in offline by user name and PIN, such as after a restart. A refusal has the same code and takes the same time for
   * everyone. Otherwise anyone could find out which user names have a PIN.
   */
  async loginWithPin(username: string, pin: string): Promise<SessionUser> {
    refuseUnlessPin(pin);
    const name = username.toLowerCase();
    const started = this.generation();
    const { store } = this.#deps;
    return this.#turns.take(name, () =>
      this.#turns.take(OFFLINE_TURN, async () => {
        const login = await store.byUsername(name);
        const pinHash = usablePinHash(login);
        const failures = login && pinHash !== null ? await store.addPinFailure(login.staffId) : 0;
        const right = await this.#checks.offlineAttempt(pinHash, pin);
        if (!login || !right) {
          this.#noteWrongPin(login?.staffId ?? null, failures);
          throw new AccessError('PIN_UNAVAILABLE');
        }
        await store.clearPinFailures(login.staffId);
        const person = await this.#checks.offlineRules(login);
        if (!person.allowed) throw new AccessError('PIN_UNAVAILABLE');
        return this.#resume(login, person, started, 'PIN_UNAVAILABLE', 'staff-login.offline');
      }),
    );
  }

  /**
   * Checks the password or PIN of the active user. Never call this inside a transaction, because the check and the transaction
   * would wait for each other forever.
   */
  async confirmSensitive(secret: string): Promise<boolean> {
    const { staffId } = this.#activePerson();
    const started = this.generation();
    return this.#inTurnFor(staffId, async login => {
      if (!login) throw new AccessError('NOT_LOGGED_IN');
      const pinHash = PIN.test(secret) ? usablePinHash(login) : null;
      const right =
        pinHash !== null && (await this.#checks.offlineRules(login)).allowed
          ? await this.#confirmPin(staffId, pinHash, secret)
          : await this.#checks.passwordAttempt(login, secret);
      this.#note(right ? 'sensitive.confirmed' : 'sensitive.refused', staffId);
      this.#people.refuseUnlessStillActive(started, staffId);
      return right;
    });
  }

  async #confirmPin(staffId: string, pinHash: string, pin: string): Promise<boolean> {
    const { right, failures } = await this.#checks.pinAttempt(staffId, pinHash, pin);
    if (!right && failures === MAX_PIN_FAILURES) this.#note('staff-login-pin.disabled', staffId);
    return right;
  }

  /** Logs a user in offline. If the login is refused, the exact reason is returned only if the password was right. */
  #offlineLogin(name: string, password: string, started: number): Promise<SessionUser> {
    return this.#turns.take(OFFLINE_TURN, async () => {
      const login = await this.#deps.store.byUsername(name);
      const right = await this.#checks.offlineAttempt(login?.passwordHash ?? null, password);
      if (!login || !right) {
        this.#note('staff-login.failed', login?.staffId ?? null);
        throw new AccessError('INVALID_LOGIN');
      }
      await this.#checks.forgiveFailures(login.staffId);
      const person = await this.#checks.offlineRules(login);
      if (!person.allowed) throw new AccessError(person.refusal);
      await this.#admit(person, started);
      const user = this.#people.startFromDirectory(login, person, null, 'CONNECT_TO_LOG_IN');
      this.#note('staff-login.offline', login.staffId);
      return user;
    });
  }

  /** Makes a user active after unlocking or a PIN login. Keeps their session at the lab's server, if any. */
  async #resume(
    login: LocalLogin,
    person: AllowedPerson,
    started: number,
    refusal: AccessErrorCode,
    action: LocalAuditAction,
  ): Promise<SessionUser> {
    await this.#admit(person, started);
    const user = this.#people.startFromDirectory(login, person, this.#people.serverSessionOf(login.staffId), refusal);
    this.#note(action, login.staffId);
    return user;
  }

  async #admit({ now }: AllowedPerson, started: number): Promise<void> {
    await this.#deps.store.advanceLatestSeen(now);
    this.#people.refuseIfOutOfDate(started);
  }

  /**
   * Waits until all earlier password and PIN checks of this user have ended. Then reads the user's login data and passes it to
   * `work`.
   */
  async #inTurnFor<Result>(staffId: string, work: (login: LocalLogin | null) => Promise<Result>): Promise<Result> {
    const { store } = this.#deps;
    const login = await store.byStaffId(staffId);
    return this.#turns.take(login?.username ?? staffId, async () => work(await store.byStaffId(staffId)));
  }

  #activePerson() {
    const person = this.#people.active();
    if (!person) throw new AccessError('NOT_LOGGED_IN');
    return person;
  }

  #onlinePerson(): { staffId: string; server: ServerSession } {
    const { staffId, server } = this.#activePerson();
    if (!server) throw new AccessError('NEEDS_ONLINE_LOGIN');
    return { staffId, server };
  }

  #noteWrongPin(staffId: string | null, failures: number): void {
    this.#note('staff-login.failed', staffId);
    if (failures === MAX_PIN_FAILURES) this.#note('staff-login-pin.disabled', staffId);
  }

  /** Adds an event to the audit log. Errors are ignored: the log reports them itself, and they must not affect the login. */
  #note(action: LocalAuditAction, actorId: string | null): void {
    void (async () => this.#deps.audit?.(action, actorId))().catch(() => {});
  }
}

/** Whether the server may have processed a request in spite of this error. */
const mayHaveWorked = (error: unknown): boolean =>
  error instanceof AccessError
    ? error.code === 'OFFLINE' && !error.isUnsent
    : error instanceof DomainError && error.code === 'SERVER_ERROR';

function refuseUnlessPin(pin: string): void {
  if (!PIN.test(pin)) throw new AccessError('INVALID_PIN');
}

/** What the window may know of a session at the lab's server. The token must never reach the window. */
function onlineState(server: ServerSession | null): Pick<SessionState, 'labs' | 'actingLabId' | 'homeLabId' | 'companyAdmin'> {
  if (!server) return { labs: [], actingLabId: null };
  const { labs, actingLabId, homeLabId, companyAdmin } = server;
  return { labs: labs.map(lab => ({ ...lab })), actingLabId, homeLabId, companyAdmin };
}
