// The sessions of logged-in people. They are kept only in memory, so everyone must log in again after the server restarts.
import { tokenHash } from './secrets.ts';

export interface Session {
  staffId: string;
  /** Whether the person may only change their password, and nothing else, in this session. */
  onlyPassword: boolean;
  /** The lab to which the person's computer belongs. */
  homeLabId: string;
  /** The lab that the person's administration screens show and change. */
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

  /** Ends a person's sessions: all of them, or only those that concern one lab. */
  end(staffId: string, labId?: string): void {
    for (const [hash, session] of this.#byToken) {
      const concerns = !labId || session.homeLabId === labId || session.actingLabId === labId;
      if (session.staffId === staffId && concerns) this.#byToken.delete(hash);
    }
  }
}
