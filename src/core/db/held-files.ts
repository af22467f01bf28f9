import { codeOf } from './errors.ts';

/** On Windows a virus scanner or a backup can keep others from a file, or from writing to it, often just as the computer starts. */
const HELD = ['EBUSY', 'SQLITE_BUSY', 'SQLITE_CANTOPEN', 'SQLITE_READONLY'];
const LONGEST_HOLD_MS = 10_000;
const NEXT_ATTEMPT_MS = 200;

/** Opens as soon as no other program holds the files. Nothing else runs meanwhile, as during the opening itself. */
export function openOnceFree<Opened>(open: () => Opened): Opened {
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
