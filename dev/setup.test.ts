import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';

describe.runIf(process.platform !== 'win32')('the first start', () => {
  it('ends if packages can’t be installed, and the next start need not wait', () => {
    const { status, stderr, folder } = start({ npm: 'exit 1' });
    expect(stderr).toBe('The packages could not be installed: "npm install --no-save --ignore-scripts" failed.\n');
    expect(status).toBe(1);
    expect(readdirSync(join(folder, '.cache'))).toEqual([]);
  });

  it('continues after Ctrl+C until npm has ended', () => {
    const { status, signal } = start({ npm: 'kill -INT $START; exit 1' });
    expect({ status, signal }).toEqual({ status: 1, signal: null });
  });

  it('installs incomplete packages again after npm was killed, and keeps the others', () => {
    const { folder, startAgain } = start({
      npm: 'echo found $(ls node_modules) >> calls; mkdir -p node_modules/half; [ -e killed ] && exit 1; touch killed; kill -KILL $$',
      wanted: { 'node_modules/half': { version: '2.0.0' } },
    });
    mkdirSync(join(folder, 'node_modules/node'));
    startAgain();
    startAgain();
    expect(readFileSync(join(folder, 'calls'), 'utf8')).toBe('found\nfound node\nfound half node\n');
  });

  it('installs packages that npm skipped because of its older Node, but none for other computers', () => {
    const os = [process.platform];
    const cpu = [process.arch];
    const { folder } = start({
      npm: 'echo "$@" >> calls; [ $1 = install ]',
      wanted: {
        'node_modules/@bundler/binding': { version: '2.0.0', optional: true, os, cpu },
        'node_modules/file-watcher': { version: '3.0.0', optional: true, os },
        'node_modules/binding-musl': { version: '2.0.0', optional: true, os, cpu },
        'node_modules/binding-other-system': { version: '2.0.0', optional: true, os: ['other'], cpu },
        'node_modules/binding-other-processor': { version: '2.0.0', optional: true, os, cpu: ['other'] },
        'node_modules/binding-any-system': { version: '2.0.0', optional: true },
      },
    });
    expect(readFileSync(join(folder, 'calls'), 'utf8').split('\n')).toEqual([
      expect.stringMatching(/^install --no-save --ignore-scripts --no-audit/),
      expect.stringMatching(/^install --no-save --ignore-scripts @bundler\/binding@2.0.0 file-watcher@3.0.0 --no-audit/),
      expect.stringMatching(/^rebuild node /),
      '',
    ]);
  });
});

/**
 * Runs the start with a shell script instead of npm. The script finds the number of the start's process in START. Only the
 * package `node` is installed.
 */
function start({ npm, wanted = {} }: { npm: string; wanted?: Record<string, object> }) {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const name of ['dev', 'node_modules']) mkdirSync(join(folder, name));
  copyFileSync(join(import.meta.dirname, 'setup.mjs'), join(folder, 'dev/setup.mjs'));
  const installed = { 'node_modules/node': { version: '1.0.0' } };
  writeFileSync(join(folder, 'package-lock.json'), JSON.stringify({ packages: { ...installed, ...wanted } }));
  writeFileSync(join(folder, 'node_modules/.package-lock.json'), JSON.stringify({ packages: installed }));
  writeFileSync(join(folder, 'npm'), `#!/bin/sh\n${npm}`, { mode: 0o755 });

  const script = "process.env.START = process.pid; import('./dev/setup.mjs').then(({ runSetUp }) => runSetUp('open.ts'))";
  const env = { PATH: [folder, process.env.PATH].join(delimiter) };
  const startAgain = () => spawnSync(process.execPath, ['--eval', script], { cwd: folder, env, encoding: 'utf8' });
  return { ...startAgain(), folder, startAgain };
}
