/*
 * Checks that one copy at a time holds a data folder and that later starts reach it. Most tests
 * play several copies within one process, which works because each claim opens its own database
 * connection. Locks and sockets last until the process ends, so every test needs a new folder.
 */
import { spawn } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { claimSingleInstance, getLockAndSocketFolder, tellRunningCopy } from './single-instance.ts';

let userData: string;
beforeEach(() => {
  // A path that is too long for a socket.
  userData = mkdtempSync(join(tmpdir(), `orvane-${'long-'.repeat(30)}`));
});
afterEach(() => {
  // Windows can't delete a folder with a locked file, and the locks are held until the process ends.
  if (process.platform !== 'win32') rmSync(userData, { recursive: true });
});

it('only one copy runs, and it is told about every later start', async () => {
  const heard = vi.fn(() => true);
  expect(await tellRunningCopy(userData)).toBe(false);
  const claims = await Promise.all([1, 2, 3].map(() => claimSingleInstance(userData, heard)));
  expect(claims.filter(Boolean)).toEqual([true]);
  // The two losing claims have already called `heard`, so only the increase is checked.
  const before = heard.mock.calls.length;
  expect(await tellRunningCopy(userData)).toBe(true);
  await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(before + 1));
});

it('waits for a copy that is about to end, then replaces it', async () => {
  // The callback returns undefined, which means that this copy is about to end. The second claim
  // therefore keeps trying. Reading stdin keeps the process alive, because the listening server is
  // unreferenced.
  const script = `const { claimSingleInstance } = await import(${JSON.stringify(new URL('single-instance.ts', import.meta.url))});
    console.log(await claimSingleInstance(${JSON.stringify(userData)}, () => void console.log('asked')));
    process.stdin.resume();`;
  const first = spawn(process.execPath, ['--input-type=module', '-e', script]);
  const said = createInterface(first.stdout)[Symbol.asyncIterator]();
  expect((await said.next()).value).toBe('true');

  const second = claimSingleInstance(userData, () => true);
  // The second claim must still be waiting when the first copy is asked.
  expect(await Promise.race([second, said.next()])).toEqual({ value: 'asked', done: false });
  first.kill('SIGKILL');
  expect(await second).toBe(true);
});

it.runIf(process.platform !== 'win32')('can’t be reached by other users', async () => {
  await claimSingleInstance(userData, () => true);
  expect(statSync(getLockAndSocketFolder(userData)).mode & 0o777).toBe(0o700);
});

it('can be reached even if a killed copy left files behind', async () => {
  const folder = getLockAndSocketFolder(userData);
  mkdirSync(folder);
  // An ordinary file where the socket belongs would make listening fail if it weren't removed
  // first. The claim returns true even then, so only `tellRunningCopy` proves that the socket
  // works.
  writeFileSync(join(folder, 'second-start'), '');
  expect(await claimSingleInstance(userData, () => true)).toBe(true);
  expect(await tellRunningCopy(userData)).toBe(true);
});

it('runs even if nothing can be written, because only the window can report that', async () => {
  // A file in place of the folder makes `lock` fail with an error other than `SQLITE_BUSY`, which
  // counts as success.
  writeFileSync(getLockAndSocketFolder(userData), 'in the way');
  expect(await claimSingleInstance(userData, () => true)).toBe(true);
});
