/*
 * Checks which browser is chosen when snaps and start scripts lie on the search path. Each case
 * writes small fake programs into a new temporary folder, which replaces the real `PATH`.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { findBrowser } from './browser.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-browsers-'));
  // The folder's own `snap/bin` puts `/snap/bin/` into the path of the fake snap, which is what
  // `isSnap` looks for.
  vi.stubEnv('PATH', [folder, join(folder, 'snap/bin')].join(delimiter));
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

const SNAP = 'snap/bin/chromium';
/**
 * This script lies outside the snap folder, so only its text, read because it is under 20,000
 * bytes, gives it away.
 */
const CALLS_SNAP = '[ -x /snap/bin/chromium ] || exit 1\nexec /snap/bin/chromium "$@"';
const CALLS_OWN = 'exec /usr/lib/chromium/chromium "$@"';

it.runIf(process.platform === 'linux').each<[string, Record<string, string>, string | undefined]>([
  [
    'Chrome beside Ubuntu’s Chromium',
    { [SNAP]: '', 'chromium-browser': CALLS_SNAP, 'google-chrome': 'exec "$HERE/chrome"' },
    'google-chrome',
  ],
  ['only Ubuntu’s Chromium', { [SNAP]: '', 'chromium-browser': CALLS_SNAP }, undefined],
  ['a Chromium that a script starts', { [SNAP]: '', chromium: CALLS_OWN, 'google-chrome': '' }, 'chromium'],
])('with %s, finds the right browser for the window', (_, programs, found) => {
  for (const [name, does] of Object.entries(programs)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), `#!/bin/sh\n${does}\n`, { mode: 0o755 });
  }
  // When only snaps exist, `found` is undefined, and `&&` passes that on as the expected result.
  expect(findBrowser(undefined)).toBe(found && join(folder, found));
  // A browser named by the user is used without further checks.
  expect(findBrowser(join(folder, SNAP))).toBe(join(folder, SNAP));
});
