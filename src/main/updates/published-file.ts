import { createHash, hash } from 'node:crypto';
import { createReadStream, readFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import type { Installer } from './feed.ts';

/** What a file must be to count as the published one. */
export type Published = Pick<Installer, 'size' | 'sha256'>;

/** False also for a file that is not there or can't be read. */
export async function isAsPublished(path: string, { size, sha256 }: Published): Promise<boolean> {
  try {
    if ((await stat(path)).size !== size) return false;
    const digest = createHash('sha256');
    await pipeline(createReadStream(path), digest);
    return digest.digest('hex') === sha256;
  } catch {
    return false;
  }
}

/** The same in one go, for the moment before the process ends, when nothing can be waited for. */
export function isAsPublishedNow(path: string, { size, sha256 }: Published): boolean {
  try {
    const bytes = readFileSync(path);
    return bytes.length === size && hash('sha256', bytes) === sha256;
  } catch {
    return false;
  }
}
