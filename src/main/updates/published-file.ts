import { createHash, hash } from 'node:crypto';
import { createReadStream, readFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import type { Installer } from './feed.ts';

/** The published size and hash that a file must have. */
export type Published = Pick<Installer, 'size' | 'sha256'>;

export async function matchesPublishedFile(path: string, { size, sha256 }: Published): Promise<boolean> {
  try {
    if ((await stat(path)).size !== size) return false;
    const digest = createHash('sha256');
    await pipeline(createReadStream(path), digest);
    return digest.digest('hex') === sha256;
  } catch {
    return false;
  }
}

/** The same check as `matchesPublishedFile`, but synchronous, because nothing can be awaited just before the process ends. */
export function matchesPublishedFileSync(path: string, { size, sha256 }: Published): boolean {
  try {
    const bytes = readFileSync(path);
    return bytes.length === size && hash('sha256', bytes) === sha256;
  } catch {
    return false;
  }
}
