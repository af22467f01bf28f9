// Everyone who logged in on this computer since the application started, and which one of them is using it.
import type { LabChoice, LockedUser, SessionProfile, SessionUser } from '@orvane/contracts';
import type { LocalLogin, LoginStore } from '../store/index.ts';
import { AccessError, type AccessErrorCode } from './access-error.ts';

/** A login that the lab's server knows. Its token lives in memory alone and never reaches the window. */
export interface ServerSession {
  token: string;
  labs: readonly LabChoice[];
  /** The lab in which the online screens act; this computer's own lab never changes. */
  actingLabId: string;
  homeLabId: string;
  companyAdmin: boolean;
}

export interface HeldSession {
  staffId: string;
  name: string;
  permissions: readonly string[];
  pinSet: boolean;
  /** Null after an offline login, and once the server has ended the login. */
  server: ServerSession | null;
  /** The online screens show another lab than this computer's, and go on showing it once the server has ended the login. */
  away: boolean;
  /**
   * The staff list held when an online login began, its version null while there was none: until another one is saved, the
   * server's own word on name and permissions stands. Null: the staff list is read every time.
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

export class HeldPeople {
  readonly #store: LoginStore;
  readonly #endServerSession: (token: string) => void;
  /** Entries are replaced, never changed; a person held again keeps their place. */
  readonly #held = new Map<string, HeldSession>();
  #activeId: string | null = null;
  #generation = 0;
  #stay = new AbortController();

  constructor(store: LoginStore, endServerSession: (token: string) => void) {
    this.#store = store;
    this.#endServerSession = endServerSession;
  }

  /** Moves whenever the computer changes hands, so that work begun before can be told from work begun since. */
  get generation(): number {
    return this.#generation;
  }

  /** Fires as soon as the computer changes hands again. */
  get leaving(): AbortSignal {
    return this.#stay.signal;
  }

  /** The person using the computer as the staff list knows them now; someone who has left it is logged out by this. */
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

  /** Everyone held but the person using the computer. */
  locked(): LockedUser[] {
    return [...this.#held.values()]
      .filter(({ staffId }) => staffId !== this.#activeId)
      .map(({ staffId, name, pinSet }) => ({ staffId, name, pinSet }));
  }

  serverSessionOf(staffId: string): ServerSession | null {
    return this.#held.get(staffId)?.server ?? null;
  }

  /** Hands the computer to a person; refused when the staff list no longer has them. */
  start(session: Omit<HeldSession, 'away'>, refusal: AccessErrorCode): SessionUser {
    this.#hold({ ...session, away: isAway(session.server) });
    this.#activeId = session.staffId;
    this.#changeHands();
    const user = this.current();
    if (!user) throw new AccessError(refusal);
    return user;
  }

  /** As the staff list has the person, with the login at the lab's server that they still have, if any. */
  startFromDirectory(
    { staffId, pinHash }: LocalLogin,
    { name, permissions }: Pick<SessionUser, 'name' | 'permissions'>,
    server: ServerSession | null,
    refusal: AccessErrorCode,
  ): SessionUser {
    return this.start({ staffId, name, permissions, pinSet: pinHash !== null, server, profileAsOf: null }, refusal);
  }

  /** Replaces a server session, or ends it, unless the person holds another one by now. */
  changeServerSession(staffId: string, token: string, server: ServerSession | null): void {
    const session = this.#held.get(staffId);
    if (session?.server?.token === token) this.#hold({ ...session, server, away: server ? isAway(server) : session.away });
  }

  markPinSet(staffId: string): void {
    const session = this.#held.get(staffId);
    if (session) this.#hold({ ...session, pinSet: true });
  }

  /** Answers who was using the computer. */
  lock(): string | null {
    const staffId = this.#activeId;
    this.#activeId = null;
    this.#changeHands();
    return staffId;
  }

  /** Forgets the person using the computer; on the lock screen, everyone. */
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
