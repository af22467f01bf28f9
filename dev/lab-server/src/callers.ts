// Who is calling: a computer by its token, a person by their session. Every route asks here before it reads a body.

import type { Lab } from './lab.ts';
import { tokenHash } from './secrets.ts';
import type { LabComputer, StaffMember } from './setup.ts';

/** A refusal that reaches the caller as a status and a code. */
export class Refusal extends Error {
  readonly status: 400 | 401 | 403 | 404 | 409 | 413 | 426 | 429;
  readonly code: string | null;

  constructor(status: Refusal['status'], code: string | null = null) {
    super(code ?? String(status));
    this.status = status;
    this.code = code;
  }
}

export function computerOf(lab: Lab, token: string | undefined, blocked = new Refusal(401)): LabComputer {
  const hash = token ? tokenHash(token) : null;
  const computer = lab.setup.computers.find(one => one.tokenHash === hash);
  if (computer?.retiredAt) throw new Refusal(403, 'LAB_COMPUTER_RETIRED');
  if (!computer || computer.blockedAt) throw blocked;
  return computer;
}

export const bearer = (header: string | undefined): string | undefined => /^Bearer (.+)$/.exec(header ?? '')?.[1];

interface Session {
  staffId: string;
  /** A session with which a person may only change their password. */
  onlyPassword: boolean;
}

/** Logins live in memory: a server that starts again asks everyone to log in again. */
export class Sessions {
  readonly #byToken = new Map<string, Session>();

  open(token: string, session: Session): void {
    this.#byToken.set(tokenHash(token), session);
  }

  close(token: string | undefined): void {
    if (token) this.#byToken.delete(tokenHash(token));
  }

  person(lab: Lab, token: string | undefined, onlyPassword = false): StaffMember {
    const session = token ? this.#byToken.get(tokenHash(token)) : undefined;
    const person = lab.setup.staff.find(one => one.id === session?.staffId);
    if (!session || session.onlyPassword !== onlyPassword || !person || person.deactivatedAt) throw new Refusal(401);
    return person;
  }
}
