/*
 * Runs the blocking step on an empty temporary profile on disk and checks which top-level entries
 * it leaves.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { blockSessionAndCrashFiles, CRASH_FOLDER } from './preferences.ts';

it.runIf(process.platform === 'linux')(
  'creates no folders that only Windows needs, because a full disk may have no space for them',
  async () => {
    const profile = mkdtempSync(join(tmpdir(), 'orvane-profile-'));
    await blockSessionAndCrashFiles(profile);
    // `sort` compares character codes, so `Default` with its capital comes before `crashes`.
    expect(readdirSync(profile).sort()).toEqual(['Default', CRASH_FOLDER]);
    rmSync(profile, { recursive: true });
  },
);
