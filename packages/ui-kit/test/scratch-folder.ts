import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** The last browser may still be writing to its profile when the tests have ended. */
const LAST_WRITES_MS = 500;

/** A folder for what browsers write while tests run, and the way to remove it. */
export function makeScratchFolder(): { path: string; remove: () => Promise<void> } {
  const path = mkdtempSync(join(tmpdir(), 'orvane-tests-'));
  return {
    path,
    async remove() {
      await wait(LAST_WRITES_MS);
      rmSync(path, { recursive: true, force: true });
    },
  };
}
