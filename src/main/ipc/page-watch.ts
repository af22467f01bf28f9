import type { SessionState } from '@orvane/contracts';

type Session = { state: () => SessionState; lock: () => void };

const MINUTE_MS = 60_000;
/** A living page asks several times within it, also when the computer has just woken. */
const LOOK_MS = 10_000;

/**
 * Locks the computer in the place of a page that died. A living one counts the idle time itself, and asks every two seconds who
 * is logged in.
 */
export class PageWatch {
  #timer: NodeJS.Timeout | undefined;

  /** Answers the page, which lives as long as it asks. */
  stateFor(session: Session): SessionState {
    const state = session.state();
    clearTimeout(this.#timer);
    if (state.user) this.#watch(session, (state.lockMinutes + 1) * MINUTE_MS, now());
    return state;
  }

  #watch(session: Session, limitMs: number, asked: ReturnType<typeof now>): void {
    const { wall, steady } = now();
    // Known before the wait: after a sleep, a living page has the time to ask.
    const isOver = Math.max(wall - asked.wall, steady - asked.steady) >= limitMs;
    this.#timer = setTimeout(() => (isOver ? session.lock() : this.#watch(session, limitMs, asked)), LOOK_MS).unref();
  }
}

/** Two clocks: the steady one may stand still while the computer sleeps, and the other one can be set back. */
const now = () => ({ wall: Date.now(), steady: performance.now() });
