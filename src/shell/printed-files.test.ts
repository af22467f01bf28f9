/*
 * Checks the limit on the real temporary folder, which needs 20 MB free, then on another, since
 * `tmpdir()` reads `TMPDIR` at each call.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { hasSpaceForPrinting } from './printed-files.ts';

afterEach(() => void vi.unstubAllEnvs());

it.runIf(process.platform === 'linux')(
  'without free space for temporary files, nothing is printed with the browser',
  async () => {
    expect(await hasSpaceForPrinting()).toBe(true);
    vi.stubEnv('TMPDIR', '/proc'); // a file system that never has free space
    expect(await hasSpaceForPrinting()).toBe(false);
  },
);
