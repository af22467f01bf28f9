// Who is logged in. Logins live in memory: a server that starts again asks everyone to log in again.
import { tokenHash } from './secrets.ts';

export interface Session {
  staffId: string;
  /** A session with which a person may only change their password. */
  onlyPassword: boolean;
  /** The lab of the computer that the person sits at. */
  homeLabId: string;
  /** The lab in which their administration screens act. */
  actingLabId: string;
}

export class Sessions {
  readonly #byToken = new Map<string, Session>();

  open(token: string, session: Session): void {
    this.#byToken.set(tokenHash(token), session);
  }

  find(token: string | undefined): Session | null {
    return (token && this.#byToken.get(tokenHash(token))) || null;
  }

  close(token: string | undefined): void {
    if (token) this.#byToken.delete(tokenHash(token));
  }

  endAll(): void {
    this.#byToken.clear();
  }

  /** Ends a person's logins: all of them, or those that have to do with one lab. */
  end(staffId: string, labId?: string): void {
    for (const [hash, session] of this.#byToken) {
      const concerns = !labId || session.homeLabId === labId || session.actingLabId === labId;
      if (session.staffId === staffId && concerns) this.#byToken.delete(hash);
    }
  }
}
