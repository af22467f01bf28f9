import { createHash } from 'node:crypto';
import { chmod, lstat, mkdir, open, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { UpdateFailure } from '@orvane/requests';
import { discard } from '../../core/sync/http.ts';
import type { Installer } from './feed.ts';
import { fetchPublished } from './fetch-published.ts';
import { matchesPublishedFile } from './published-file.ts';

export class UpdateDownloadError extends Error {
  override readonly name = 'UpdateDownloadError';
  readonly code: UpdateFailure;

  constructor(code: UpdateFailure) {
    super(code);
    this.code = code;
  }
}

export interface DownloadDeps {
  dir: string;
  /** Called with the downloaded share of the file, from 0 to 1. */
  onProgress(progress: number): void;
}

/** Downloads an installer and returns its path. The file gets its final name only after its size and hash were checked. */
export async function downloadInstaller(installer: Installer, { dir, onProgress }: DownloadDeps): Promise<string> {
  const target = join(dir, installer.version, installer.file);
  const part = `${target}.part`;
  try {
    await makePrivateFolder(dir);
    if (!(await matchesPublishedFile(target, installer))) {
      await mkdir(join(dir, installer.version), { recursive: true });
      await rm(target, { force: true });
      await fetchInto(part, installer, onProgress);
      await rename(part, target);
    }
  } catch (error) {
    await rm(part, { force: true }).catch(() => {});
    throw error instanceof UpdateDownloadError ? error : new UpdateDownloadError('FAILED');
  }
  onProgress(1);
  return target;
}

/** Creates a folder that only this user can open, so that no other user can replace the installer. */
async function makePrivateFolder(dir: string): Promise<void> {
  await mkdir(dir, { recursive: true, mode: 0o700 });
  if (!(await lstat(dir)).isDirectory()) throw new Error('The download folder is a link');
  await chmod(dir, 0o700); // throws if another user created the folder
}

async function fetchInto(path: string, { url, size, sha256 }: Installer, onProgress: DownloadDeps['onProgress']) {
  // The usual size limit for downloads is switched off, because the published size is checked while the file arrives.
  const answer = await fetchPublished(url, { mostBytes: Number.POSITIVE_INFINITY });
  if (!answer.ok || !answer.body) {
    await discard(answer);
    throw new UpdateDownloadError('FAILED');
  }
  const digest = createHash('sha256');
  let received = 0;
  await using file = await open(path, 'w', 0o700);
  for await (const piece of answer.body) {
    received += piece.length;
    if (received > size) throw new UpdateDownloadError('DAMAGED'); // stops before the file fills the disk
    digest.update(piece);
    await file.writeFile(piece);
    onProgress(received / size);
  }
  if (received !== size || digest.digest('hex') !== sha256) throw new UpdateDownloadError('DAMAGED');
}
