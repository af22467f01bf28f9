import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';

it.runIf(process.platform !== 'win32')('packages that can’t be installed end the start, and the next one needn’t wait', () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  mkdirSync(join(folder, 'dev'));
  copyFileSync(join(import.meta.dirname, 'setup.mjs'), join(folder, 'dev/setup.mjs'));
  writeFileSync(join(folder, 'package-lock.json'), '{ "packages": { "node_modules/node": { "version": "1.0.0" } } }');
  writeFileSync(join(folder, 'npm'), '#!/bin/sh\nexit 1', { mode: 0o755 });

  const start = "import('./dev/setup.mjs').then(({ runSetUp }) => runSetUp('open.ts'))";
  const { status, stderr } = spawnSync(process.execPath, ['--eval', start], {
    cwd: folder,
    env: { PATH: [folder, process.env.PATH].join(delimiter) },
    encoding: 'utf8',
  });
  expect(stderr).toBe('The packages could not be installed: "npm install --no-save --ignore-scripts" failed.\n');
  expect(status).toBe(1);
  expect(readdirSync(join(folder, '.cache'))).toEqual([]);
});
