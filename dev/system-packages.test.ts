import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installSystemPackages } from './system-packages.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-packages-'));
  vi.stubEnv('PATH', folder);
  for (const name of ['DISPLAY', 'WAYLAND_DISPLAY', 'ORVANE_BROWSER']) vi.stubEnv(name, undefined);
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

it.runIf(process.platform === 'linux').each([
  ['doesn’t know the package', 0, 'exit 100'],
  ['brings a snap', 0, 'echo exec /snap/bin/chromium > "$PATH/chromium"; /bin/chmod +x "$PATH/chromium"'],
  ['must be called by the user', 1000, 'exit'],
])('on an Ubuntu whose apt-get %s, the start ends with what to install', (_, user, does) => {
  writeFileSync(join(folder, 'apt-get'), `#!/bin/sh\n${does}\n`, { mode: 0o755 });
  vi.spyOn(process, 'getuid').mockReturnValue(user);
  vi.spyOn(process, 'exit').mockImplementation(code => {
    throw new Error(`ended with ${code}`);
  });
  vi.spyOn(console, 'log').mockReturnValue();
  const said = vi.spyOn(console, 'error').mockReturnValue();
  expect(() => installSystemPackages({ withKeyStore: false })).toThrow('ended with 1');
  expect(said.mock.calls.join()).toMatch(/on Ubuntu,? (install )?Google Chrome/i);
});
