import { cpSync, existsSync, mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { launch, newUserData } from './application.ts';

const root = join(import.meta.dirname, '../..');

// This runs only on Linux, since other systems don't let a test choose the folder of the user's data.
it.runIf(process.platform === 'linux')('an installed copy follows no wish of its surroundings', async () => {
  const installed = newUserData();
  cpSync(join(root, 'dist'), join(installed, 'dist'), { recursive: true });
  for (const name of ['node_modules', 'packages', 'src', 'package.json']) symlinkSync(join(root, name), join(installed, name));
  const wished = newUserData();
  const browser = join(installed, 'other-browser');
  writeFileSync(browser, `#!/bin/sh\ntouch '${wished}/started'\n`, { mode: 0o755 });
  const home = newUserData();
  mkdirSync(join(home, 'Orvane'));
  writeFileSync(join(home, 'Orvane/lab-config.json'), '{}');

  const app = launch({
    userData: wished,
    script: join(installed, 'dist/main/index.js'),
    env: { XDG_CONFIG_HOME: home, ORVANE_BROWSER: browser, ORVANE_DEBUG_PORT: '0', ORVANE_SERVER_URL: 'http://127.0.0.1:1' },
  });
  await expect.poll(app.output).toContain('[lab] PDF drawing is ready.');
  expect(readdirSync(wished)).toEqual([]);
  expect(existsSync(join(home, 'Orvane/window/DevToolsActivePort'))).toBe(false);
  // without a server there is nothing to store, so no database is made
  expect(existsSync(join(home, 'Orvane/lab.sqlite'))).toBe(false);
  app.process.kill('SIGTERM');
  expect(await app.ended).toBe(0);
});
