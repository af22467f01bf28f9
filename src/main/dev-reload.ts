import { unwatchFile, watchFile } from 'node:fs';
import type { Log } from './log.ts';

export const POLL_MS = 400;
/** How many milliseconds to wait after `index.html` has changed, because the rebuild may still be writing other files. */
export const SETTLE_MS = 300;

/**
 * Reloads the window after each rebuild of its page. Returns a function that stops this. `indexHtml` is polled, because a rebuild
 * deletes this file and a file watcher would then stop working.
 */
export function reloadOnRebuild(indexHtml: string, reload: () => void, log: Pick<Log, 'info'>): () => void {
  let settling: NodeJS.Timeout | undefined;
  const onChange = (now: { mtimeMs: number }, before: { mtimeMs: number }) => {
    if (now.mtimeMs === 0 || now.mtimeMs === before.mtimeMs) return; // the file is missing while a rebuild runs
    clearTimeout(settling);
    settling = setTimeout(() => {
      log.info('Screens rebuilt; reloading the window.');
      reload();
    }, SETTLE_MS);
  };
  watchFile(indexHtml, { interval: POLL_MS }, onChange);
  return () => {
    clearTimeout(settling);
    unwatchFile(indexHtml, onChange);
  };
}
