// Identifies the caller of a request: a computer by its token, and a person by their session. Every route does this before it
// reads the body.
import { APP_VERSION_HEADER, compareAppVersions, parseAppVersion, type UpgradeRequired } from '@orvane/contracts';
import { holds, type PermissionNeed } from '@orvane/domain';
import type { Context } from 'hono';
import type { Company } from './company.ts';
import type { Lab } from './lab.ts';
import { mayWorkAt, type Person, permissionsOf } from './people.ts';
import { Refusal } from './refusal.ts';
import { tokenHash } from './secrets.ts';
import type { Session } from './sessions.ts';
import type { LabComputer } from './setup.ts';

/**
 * Who may use a route: people with certain permissions in the lab that they are working for, or only the company's
 * administrators.
 */
export type Need = PermissionNeed | 'company-admin';

/** Allows every logged-in person. */
export const ANYONE: Need = { all: [] };

export interface AtComputer {
  /** The lab that the computer belongs to. */
  lab: Lab;
  computer: LabComputer;
}

export interface Caller {
  session: Session;
  person: Person;
  /** The lab in which the person acts. It may differ from the computer's own lab. */
  lab: Lab;
  /** The person's permissions in `lab`. */
  permissions: readonly string[];
}

export const bearer = (c: Context): string | undefined => /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '')?.[1];

/**
 * Returns the computer whose token is in the header of a sync request. In other requests, this header contains the token of a
 * person's session.
 */
export const syncingComputer = (company: Company, c: Context): AtComputer => computerOf(company, c, bearer(c), new Refusal(401));

/**
 * The computer at which a person works. A blocked computer gets a 403, since a 401 would tell the person that their login is
 * wrong or has ended.
 */
export const personsComputer = (company: Company, c: Context): AtComputer =>
  computerOf(company, c, c.req.header('x-lab-computer-token'), new Refusal(403, 'LAB_COMPUTER_BLOCKED'));

function computerOf(company: Company, c: Context, token: string | undefined, blocked: Refusal): AtComputer {
  const hash = token ? tokenHash(token) : null;
  for (const lab of company.labs) {
    const computer = lab.setup.computers.find(one => one.tokenHash === hash);
    if (!computer) continue;
    if (computer.retiredAt) throw new Refusal(403, 'LAB_COMPUTER_RETIRED');
    if (computer.blockedAt) throw blocked;
    const appVersion = c.req.header(APP_VERSION_HEADER);
    if (appVersion) lab.see(computer.id, { appVersion, appVersionSeenAt: lab.now() });
    holdBackOutdated(lab.setup.minAppVersion, appVersion);
    return { lab, computer };
  }
  throw blocked;
}

function holdBackOutdated(minimumAppVersion: string | null, stated: string | undefined): void {
  if (!minimumAppVersion || compareAppVersions(parseAppVersion(stated), parseAppVersion(minimumAppVersion)) >= 0) return;
  const { code, ...more }: UpgradeRequired = { code: 'UPGRADE_REQUIRED', minimumAppVersion };
  throw new Refusal(426, code, more);
}

export function callerOf(company: Company, c: Context): Caller {
  const session = company.sessions.find(bearer(c));
  const person = company.setup.people.find(one => one.id === session?.staffId);
  const lab = session && company.lab(session.actingLabId);
  if (!lab || session.onlyPassword || !person || person.deactivatedAt || !mayWorkAt(person, lab.id)) throw new Refusal(401);
  return { session, person, lab, permissions: permissionsOf(lab.setup, person) };
}

export function checkNeed({ person, permissions }: Caller, need: Need): void {
  if (need === 'company-admin') {
    if (!person.companyAdmin) throw new Refusal(403, 'NOT_COMPANY_ADMIN');
  } else if (!holds(permissions, need)) {
    throw new Refusal(403, 'FORBIDDEN');
  }
}
