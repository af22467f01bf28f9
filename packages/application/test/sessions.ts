// Simulates a computer for tests of logging in, with a real store and a fake server. The test controls the clock. Waiting times
// are only recorded, so the tests don't really wait.
import type { Directory } from '@orvane/contracts';
import { openTestStore } from '../../../src/core/db/testing.ts';
import { saveDirectory } from '../../../src/core/repositories/directory.ts';
import { AccessError, type AuthGateway, type LoginStore, SessionManager } from '../src/index.ts';

export const LAB = '00000000-0000-4000-8000-0000000000aa';
export const OTHER_LAB = '00000000-0000-4000-8000-0000000000bb';

const person = (number: number, username: string) => ({
  staffId: `00000000-0000-4000-8000-00000000000${number}`,
  username,
  name: username.toUpperCase(),
  password: `${username}'s password`,
});
export type Person = ReturnType<typeof person>;

export const ASHA = person(1, 'asha');
export const BINU = person(2, 'binu');

type Listed = Partial<Directory['staff'][number]>;

export function openDesk(now = '2026-11-08T09:00:00.000Z') {
  const store = openTestStore();
  const clock = { time: Date.parse(now), now: () => new Date(clock.time) };
  /** The steps of all login checks, in order: reads and writes of the store, waits and hashing. */
  const work: string[] = [];
  const waits: number[] = [];
  const audit: string[] = [];
  /** The tokens of sessions that were ended at the server. */
  const ended: string[] = [];
  let logins = 0;

  const answerFor = ({ staffId, name }: Person) => ({
    status: 'ok' as const,
    token: `token ${++logins}`,
    profile: {
      staffId,
      labId: LAB,
      name: `${name} at the server`,
      permissions: ['patients.write'],
      labs: [
        { id: LAB, name: 'City' },
        { id: OTHER_LAB, name: 'Beach' },
      ],
      actingLabId: LAB,
      offlineDays: 99,
      lockMinutes: 99,
      serverTime: clock.now().toISOString(),
      companyAdmin: true,
    },
  });
  const noServer = () => Promise.reject(new AccessError('OFFLINE'));
  const gateway: AuthGateway = {
    login: noServer,
    pickLab: noServer,
    changePassword: noServer,
    async logout(token) {
      ended.push(token);
      throw new AccessError('OFFLINE');
    },
  };

  /**
   * Functions that run during the check or the hashing of a password or PIN. Automated tests replace them, for example to lock
   * the computer at that moment.
   */
  const during = { check: () => {}, hash: () => {} };
  const hasher = {
    async hash(secret: string) {
      work.push('hash');
      during.hash();
      return `hashed ${secret}`;
    },
    async verify(secret: string, stored: string) {
      work.push('verify');
      during.check();
      return stored === `hashed ${secret}`;
    },
  };

  const start = () =>
    new SessionManager({
      store: traced(store.logins, work),
      gateway,
      hasher,
      clock,
      async delay(ms) {
        work.push(`wait ${ms}`);
        waits.push(ms);
      },
      async audit(action, actorId) {
        audit.push(actorId ? `${action} ${actorId}` : action);
        throw new Error('the audit log is full');
      },
    });

  const saveStaffList = (version: string, listed: Record<string, Listed> = {}, settings: Partial<Directory['settings']> = {}) =>
    saveDirectory(store.db, {
      version,
      staff: [ASHA, BINU].map(({ staffId: id, name, username }) => ({
        id,
        name,
        deactivatedAt: null,
        permissions: ['patients.read'],
        ...listed[username],
      })),
      settings: { offlineDays: 7, lockMinutes: 15, ...settings },
    });

  const desk = {
    store,
    clock,
    work,
    waits,
    audit,
    ended,
    gateway,
    sessions: start(),
    answerFor,
    saveStaffList,
    during,
    /** Restarts the application on the same database. */
    restart() {
      desk.sessions = start();
    },
    async loginOnline(who: Person) {
      gateway.login = async () => answerFor(who);
      await desk.sessions.login(who.username, who.password);
      gateway.login = noServer;
    },
    async setPin(who: Person, pin: string) {
      await desk.loginOnline(who);
      await desk.sessions.setPin(pin, who.password);
    },
    close: () => store.close(),
  };
  return desk;
}

export type Desk = ReturnType<typeof openDesk>;

function traced(store: LoginStore, work: string[]): LoginStore {
  return new Proxy(store, {
    get(target, name) {
      const member: unknown = Reflect.get(target, name, target);
      if (typeof member !== 'function') return member;
      return (...input: unknown[]) => {
        work.push(String(name));
        return member.apply(target, input);
      };
    },
  });
}

/** The result of a check: the code of the `AccessError`, or "ok". */
export async function outcomeOf(check: Promise<unknown>): Promise<string> {
  try {
    await check;
    return 'ok';
  } catch (error) {
    if (error instanceof AccessError) return error.code;
    throw error;
  }
}
