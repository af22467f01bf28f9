import type { SessionState } from '@orvane/contracts';

type Session = { state: () => SessionState; lock: () => void };

const MINUTE_MS = 60_000;
/**
 * The time between two checks for a crashed page, in milliseconds. A crashed page sends no requests, but neither does a working
 * page while the computer sleeps. This time is long enough for a working page to send a request after the computer wakes up.
 */
const LOOK_MS = 10_000;

/**
 * Normally, the page locks the application when the user has been idle for too long. If the page has crashed, this class locks
 * the application instead, after about the same time.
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

/**
 * Reads two clocks, because neither is reliable alone. The steady clock may stop while the computer sleeps, and the wall clock
 * can be set back.
 */
const now = () => ({ wall: Date.now(), steady: performance.now() });
