import { unwatchFile, watchFile } from 'node:fs';
import type { Log } from './log.ts';

export const POLL_MS = 400;
/** A rebuild writes several files; the window waits until the last of them is there. */
export const SETTLE_MS = 300;

/**
 * Reloads the window after each rebuild of its page; answers a function that stops that. It polls the one file, because a
 * rebuild empties the folder, and a watch on a folder that was removed says nothing more.
 */
export function reloadOnRebuild(indexHtml: string, reload: () => void, log: Pick<Log, 'info'>): () => void {
  let settling: NodeJS.Timeout | undefined;
  const onChange = (now: { mtimeMs: number }, before: { mtimeMs: number }) => {
    if (now.mtimeMs === 0 || now.mtimeMs === before.mtimeMs) return; // missing, while the folder is empty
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
