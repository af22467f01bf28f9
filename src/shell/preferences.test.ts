import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { CRASH_FOLDER, keepNoTraces } from './preferences.ts';

it.runIf(process.platform === 'linux')(
  'makes no folder that only Windows needs, since a full disk may have no room for it',
  async () => {
    const profile = mkdtempSync(join(tmpdir(), 'orvane-profile-'));
    await keepNoTraces(profile);
    expect(readdirSync(profile).sort()).toEqual(['Default', CRASH_FOLDER]);
    rmSync(profile, { recursive: true });
  },
);
