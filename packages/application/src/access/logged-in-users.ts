// The users who have logged in on this computer since the application started, and which of them is active.
import type { LabChoice, LockedUser, SessionProfile, SessionUser } from '@orvane/contracts';
import type { LocalLogin, LoginStore } from '../store/index.ts';
import { AccessError, type AccessErrorCode } from './access-error.ts';

/** A session at the lab's server. The token is kept in memory only and never sent to the window. */
export interface ServerSession {
  token: string;
  labs: readonly LabChoice[];
  /**
   * The lab whose data the user sees on screens that load from the server. It may differ from the lab that this computer belongs
   * to.
   */
  actingLabId: string;
  homeLabId: string;
  companyAdmin: boolean;
}

export interface HeldSession {
  staffId: string;
  name: string;
  permissions: readonly string[];
  pinSet: boolean;
  /** The session at the lab's server. Null after an offline login, or once the server has ended the session. */
  server: ServerSession | null;
  /**
   * Whether the user has switched to another lab. Stays true if the server ends the session, because that lab's data may still be
   * on the screen.
   */
  away: boolean;
  /**
   * Set if `name` and `permissions` come from an online login, null if they come from the staff list. `version` is the staff
   * list's version at that login, or null if this computer had no list. Once the list changes, `name` and `permissions` are read
   * from it.
   */
  profileAsOf: { version: string | null } | null;
}

export const serverSession = (token: string, profile: SessionProfile): ServerSession => ({
  token,
  labs: profile.labs,
  actingLabId: profile.actingLabId,
  homeLabId: profile.labId,
  companyAdmin: profile.companyAdmin,
});

const isAway = (server: ServerSession | null): boolean => server !== null && server.actingLabId !== server.homeLabId;

export const userOf = ({ staffId, name, permissions, pinSet, server }: HeldSession): SessionUser => ({
  staffId,
  name,
  permissions,
  pinSet,
  offline: server === null,
});

export class LoggedInUsers {
  readonly #store: LoginStore;
  readonly #endServerSession: (token: string) => void;
  /** The logged-in users by staff id, in the order of their first login. Entries are replaced, never changed. */
  readonly #held = new Map<string, HeldSession>();
  #activeId: string | null = null;
  #generation = 0;
  #stay = new AbortController();

  constructor(store: LoginStore, endServerSession: (token: string) => void) {
    this.#store = store;
    this.#endServerSession = endServerSession;
  }

  /** Increases when the computer is locked or a user logs in or out. A login check that began before the increase is refused. */
  get generation(): number {
    return this.#generation;
  }

  /** Aborts as soon as the computer is locked, or the active user logs out or is replaced by another. */
  get leaving(): AbortSignal {
    return this.#stay.signal;
  }

  /** Returns the active user, up to date with the staff list. Logs the user out if the list no longer has them. */
  active(): HeldSession | null {
    const session = this.#activeId === null ? undefined : this.#held.get(this.#activeId);
    if (!session) return null;
    if (session.profileAsOf && session.profileAsOf.version === this.#store.directoryVersion()) return session;
    const person = this.#store.directoryPerson(session.staffId);
    if (!person || person.deactivatedAt !== null) {
      this.drop(session.staffId);
      return null;
    }
    const { name, permissions } = person;
    return this.#hold({ ...session, name, permissions, profileAsOf: null });
  }

  current(): SessionUser | null {
    const session = this.active();
    return session && userOf(session);
  }

  /** All logged-in users except the active one. */
  locked(): LockedUser[] {
    return [...this.#held.values()]
      .filter(({ staffId }) => staffId !== this.#activeId)
      .map(({ staffId, name, pinSet }) => ({ staffId, name, pinSet }));
  }

  serverSessionOf(staffId: string): ServerSession | null {
    return this.#held.get(staffId)?.server ?? null;
  }

  /** Makes a user the active one. Throws `refusal` if the staff list no longer has them. */
  start(session: Omit<HeldSession, 'away'>, refusal: AccessErrorCode): SessionUser {
    this.#hold({ ...session, away: isAway(session.server) });
    this.#activeId = session.staffId;
    this.#changeHands();
    const user = this.current();
    if (!user) throw new AccessError(refusal);
    return user;
  }

  /**
   * Starts a user's session on this computer, with name and permissions from the staff list. `server` is the user's open session
   * at the lab's server, if any.
   */
  startFromDirectory(
    { staffId, pinHash }: LocalLogin,
    { name, permissions }: Pick<SessionUser, 'name' | 'permissions'>,
    server: ServerSession | null,
    refusal: AccessErrorCode,
  ): SessionUser {
    return this.start({ staffId, name, permissions, pinSet: pinHash !== null, server, profileAsOf: null }, refusal);
  }

  /** Replaces a user's server session, or ends it if `server` is null. Does nothing if `token` belongs to an earlier session. */
  changeServerSession(staffId: string, token: string, server: ServerSession | null): void {
    const session = this.#held.get(staffId);
    if (session?.server?.token === token) this.#hold({ ...session, server, away: server ? isAway(server) : session.away });
  }

  /** Ends a user's server session. The user continues offline. Does nothing if `token` belongs to an earlier session. */
  endOnlineLogin(staffId: string, token: string): void {
    if (this.serverSessionOf(staffId)?.token !== token) return;
    this.changeServerSession(staffId, token, null);
    this.#endServerSession(token);
  }

  markPinSet(staffId: string): void {
    const session = this.#held.get(staffId);
    if (session) this.#hold({ ...session, pinSet: true });
  }

  lock(): string | null {
    const staffId = this.#activeId;
    this.#activeId = null;
    this.#changeHands();
    return staffId;
  }

  /** Logs out the active user. On the lock screen, logs out everyone. */
  logout(): void {
    for (const staffId of this.#activeId === null ? [...this.#held.keys()] : [this.#activeId]) this.drop(staffId);
    this.#activeId = null;
    this.#changeHands();
  }

  drop(staffId: string): void {
    const session = this.#held.get(staffId);
    this.#held.delete(staffId);
    if (this.#activeId === staffId) {
      this.#activeId = null;
      this.#changeHands();
    }
    if (session?.server) this.#endServerSession(session.server.token);
  }

  refuseIfOutOfDate(started: number): void {
    if (this.#generation !== started) throw new AccessError('NOT_LOGGED_IN');
  }

  refuseUnlessStillActive(started: number, staffId: string): void {
    const person = this.current();
    this.refuseIfOutOfDate(started);
    if (person?.staffId !== staffId) throw new AccessError('NOT_LOGGED_IN');
  }

  #changeHands(): void {
    this.#generation++;
    this.#stay.abort();
    this.#stay = new AbortController();
  }

  #hold(session: HeldSession): HeldSession {
    this.#held.set(session.staffId, session);
    return session;
  }
}
