// Logging in to the lab: wrong tries are counted for each user name, and too many of them close the door for a while.
import type { LoginRequest, LoginResponse, SessionProfile } from '@orvane/contracts';
import { Refusal, type Sessions } from './callers.ts';
import type { Lab } from './lab.ts';
import { hashSecret, newToken, secretMatches } from './secrets.ts';
import { permissionsOf, type StaffMember } from './setup.ts';

const MOST_FAILURES = 10;
const FAILURES_COUNT_FOR_MS = 15 * 60_000;

export class Logins {
  readonly #lab: Lab;
  readonly #sessions: Sessions;
  readonly #failures = new Map<string, { count: number; since: number }>();

  constructor(lab: Lab, sessions: Sessions) {
    this.#lab = lab;
    this.#sessions = sessions;
  }

  login({ username, password }: LoginRequest): LoginResponse {
    const now = Date.parse(this.#lab.now());
    const failed = this.#failures.get(username);
    const recent = failed && now - failed.since < FAILURES_COUNT_FOR_MS ? failed : null;
    if (recent && recent.count >= MOST_FAILURES) throw new Refusal(429, 'TOO_MANY_ATTEMPTS');
    const person = this.#lab.setup.staff.find(one => one.login?.username === username && !one.deactivatedAt);
    if (!secretMatches(password, person?.login?.password ?? null) || !person?.login) {
      this.#failures.set(username, { count: (recent?.count ?? 0) + 1, since: recent?.since ?? now });
      throw new Refusal(401, 'INVALID_LOGIN');
    }
    this.#failures.delete(username);
    const token = newToken();
    this.#sessions.open(token, { staffId: person.id, onlyPassword: person.login.mustChange });
    if (person.login.mustChange) return { status: 'password-change-required', changeToken: token };
    return { status: 'ok', token, profile: this.profile(person) };
  }

  profile(person: StaffMember): SessionProfile {
    const { lab, settings } = this.#lab.setup;
    return {
      staffId: person.id,
      labId: lab.id,
      name: person.name,
      permissions: permissionsOf(this.#lab.setup, person),
      labs: [lab],
      actingLabId: lab.id,
      offlineDays: settings.offlineDays,
      lockMinutes: settings.lockMinutes,
      serverTime: this.#lab.now(),
      companyAdmin: person.companyAdmin,
    };
  }

  changePassword(person: StaffMember, current: string, next: string): void {
    if (!person.login || !secretMatches(current, person.login.password)) throw new Refusal(401, 'INVALID_LOGIN');
    if (current === next) throw new Refusal(409, 'PASSWORD_UNCHANGED');
    const login = { ...person.login, password: hashSecret(next), mustChange: false };
    this.#lab.set(
      'staff',
      this.#lab.setup.staff.map(one => (one.id === person.id ? { ...one, login } : one)),
    );
  }
}
