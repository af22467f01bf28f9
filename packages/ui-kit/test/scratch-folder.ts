import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** The milliseconds that the last browser may still need to write its files after the tests have ended. */
const LAST_WRITES_MS = 500;

/** Makes a folder for the files that browsers write during tests. `remove` deletes it. */
export function makeScratchFolder(): { path: string; remove: () => Promise<void> } {
  const path = mkdtempSync(join(tmpdir(), 'orvane-tests-'));
  return {
    path,
    async remove() {
      await wait(LAST_WRITES_MS);
      // A slow browser may still write a file while the folder is being deleted. Without retries, this would be an error.
      rmSync(path, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    },
  };
}
