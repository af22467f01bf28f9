import type { SessionState } from '@orvane/contracts';

type Session = { state: () => SessionState; lock: () => void };

const MINUTE_MS = 60_000;
/**
 * How often to check for a crashed page, in milliseconds. A page counts as crashed if it has stopped sending requests. Just after
 * the computer wakes up, a working page sends several requests in this time, so it doesn't count as crashed.
 */
const LOOK_MS = 10_000;

/**
 * Locks the application if its page has crashed, but only after the usual idle time. A working page locks the application itself
 * when the user has been idle for too long.
 */
export class PageWatch {
  #timer: NodeJS.Timeout | undefined;

  /**
   * The page requests the state every two seconds. If no request arrives for `lockMinutes` plus one minute, the application is
   * locked.
   */
  stateFor(session: Session): SessionState {
    const state = session.state();
    clearTimeout(this.#timer);
    if (state.user) this.#watch(session, (state.lockMinutes + 1) * MINUTE_MS, now());
    return state;
  }

  #watch(session: Session, limitMs: number, asked: ReturnType<typeof now>): void {
    const { wall, steady } = now();
    // After the time limit, the application waits once more before it locks. If the computer has just woken up, this gives the
    // page time to send a request, which cancels the lock.
    const isOver = Math.max(wall - asked.wall, steady - asked.steady) >= limitMs;
    this.#timer = setTimeout(() => (isOver ? session.lock() : this.#watch(session, limitMs, asked)), LOOK_MS).unref();
  }
}

/** Reads two clocks. The steady clock may stop while the computer sleeps, and the wall clock can be set back. */
const now = () => ({ wall: Date.now(), steady: performance.now() });
