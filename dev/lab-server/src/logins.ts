// Logs people in. Failed attempts are counted for each username, and too many of them block the username for a while.
import type { LoginRequest, LoginResponse, SessionProfile } from '@orvane/contracts';
import type { Company } from './company.ts';
import type { Lab } from './lab.ts';
import { mayWorkAt, type Person, permissionsOf } from './people.ts';
import { conflict, Refusal } from './refusal.ts';
import { hashSecret, newToken, secretMatches } from './secrets.ts';
import type { Session } from './sessions.ts';

const MOST_FAILURES = 10;
const FAILURES_COUNT_FOR_MS = 15 * 60_000;

export class Logins {
  readonly #company: Company;
  readonly #failures = new Map<string, { count: number; since: number }>();

  constructor(company: Company) {
    this.#company = company;
  }

  login(lab: Lab, { username, password }: LoginRequest): LoginResponse {
    const now = Date.parse(lab.now());
    const failed = this.#failures.get(username);
    const recent = failed && now - failed.since < FAILURES_COUNT_FOR_MS ? failed : null;
    if (recent && recent.count >= MOST_FAILURES) throw new Refusal(429, 'TOO_MANY_ATTEMPTS');
    const person = lab.company.people.find(one => one.login?.username === username && !one.deactivatedAt);
    if (!secretMatches(password, person?.login?.password ?? null) || !person?.login) {
      this.#failures.set(username, { count: (recent?.count ?? 0) + 1, since: recent?.since ?? now });
      throw new Refusal(401, 'INVALID_LOGIN');
    }
    this.#failures.delete(username);
    if (!mayWorkAt(person, lab.id)) throw new Refusal(403, 'NO_LAB_ACCESS');
    const token = newToken();
    const { mustChange } = person.login;
    const session = { staffId: person.id, onlyPassword: mustChange, homeLabId: lab.id, actingLabId: lab.id };
    this.#company.sessions.open(token, session);
    if (mustChange) return { status: 'password-change-required', changeToken: token };
    return { status: 'ok', token, profile: profileOf(this.#company, person, session) };
  }
}

/**
 * The profile of a logged-in person: the labs where they may work, and their permissions in the lab where they are working now.
 */
export function profileOf(company: Company, person: Person, { homeLabId, actingLabId }: Session): SessionProfile {
  const acting = company.lab(actingLabId) ?? company.firstLab;
  const { offlineDays, lockMinutes } = acting.setup.settings;
  return {
    staffId: person.id,
    labId: homeLabId,
    name: person.name,
    permissions: permissionsOf(acting.setup, person),
    labs: company.labs.filter(({ id }) => mayWorkAt(person, id)).map(({ setup }) => setup.lab),
    actingLabId,
    offlineDays,
    lockMinutes,
    serverTime: company.now(),
    companyAdmin: person.companyAdmin,
  };
}

/** Returns a person's login with a new password. Throws if the current password is wrong. */
export function withNewPassword({ login }: Person, current: string, next: string): Person['login'] {
  if (!login || !secretMatches(current, login.password)) throw new Refusal(401, 'INVALID_LOGIN');
  if (current === next) throw conflict('PASSWORD_UNCHANGED');
  return { ...login, password: hashSecret(next), mustChange: false };
}
