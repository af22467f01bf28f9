import { codeOf } from './errors.ts';

/**
 * Error codes for files that another program has locked. On Windows, virus scanners and backups do this, often just after the
 * computer starts.
 */
const HELD = ['EBUSY', 'SQLITE_BUSY', 'SQLITE_CANTOPEN', 'SQLITE_READONLY'];
const LONGEST_HOLD_MS = 10_000;
const NEXT_ATTEMPT_MS = 200;

/** Retries `open` for up to ten seconds while another program has the files locked. The thread is blocked meanwhile. */
export function retryWhileLocked<Opened>(open: () => Opened): Opened {
  const latest = performance.now() + LONGEST_HOLD_MS;
  for (;;) {
    try {
      return open();
    } catch (error) {
      if (!HELD.includes(codeOf(error) ?? '') || performance.now() > latest) throw error;
    }
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, NEXT_ATTEMPT_MS);
  }
}
