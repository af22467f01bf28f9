/*
 * Runs the folder functions against a new temporary folder for each test, which is deleted
 * afterwards. The Linux tests pass that folder as `XDG_CONFIG_HOME`, so data folders and
 * `user-dirs.dirs` are looked up there and not in the developer's own configuration.
 */
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { findOrCreateBrowserFolder, findOrCreateFolders } from './folders.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'orvane-folders-'));
});
afterEach(() => rmSync(home, { recursive: true }));

it('the window’s folder is a temporary one if the data folder can’t be written', () => {
  expect(findOrCreateBrowserFolder(home)).toBe(join(home, 'window'));
  rmSync(join(home, 'window'), { recursive: true });
  // A plain file with the folder's name makes `mkdirSync` throw, so the function falls back to a
  // new folder outside `home`. The test must therefore delete that one itself.
  writeFileSync(join(home, 'window'), 'in the way');
  const elsewhere = findOrCreateBrowserFolder(home);
  if (process.platform !== 'win32') expect(statSync(elsewhere).mode & 0o777).toBe(0o700);
  rmSync(elsewhere, { recursive: true });
});

describe.runIf(process.platform === 'linux')('folders on Linux', () => {
  const open = (env: NodeJS.ProcessEnv = {}, isPackaged = true) =>
    findOrCreateFolders(isPackaged, { XDG_CONFIG_HOME: home, ...env });

  it('temporary files are stored where only their owner can read them', () => {
    // `mkdirSync` leaves the mode of an existing folder alone, so 0o700 below can only come from
    // the separate `chmodSync`.
    mkdirSync(join(home, 'Orvane'), { mode: 0o755 }); // as if a user had created it
    expect(open({ XDG_RUNTIME_DIR: '/run/user/1000' }).temporary).toBe('/run/user/1000');
    const { userData, temporary } = open();
    expect(temporary).toBe(join(userData, 'temporary'));
    expect(statSync(userData).mode & 0o777).toBe(0o700);
  });

  it('an installed copy has its own data folder, which no environment variable changes', () => {
    const env = { ORVANE_USER_DATA: join(home, 'other') };
    expect([open(env).userData, open(env, false).userData, open({}, false).userData]).toEqual(
      ['Orvane', 'other', 'Orvane development'].map(name => join(home, name)),
    );
  });

  // `$HOME/` resolves to the home folder itself, which means that there is no Documents folder, so
  // the usual one is expected. The same applies if the file has no line for documents.
  it.each([
    ['XDG_DOCUMENTS_DIR="$HOME/Dokumente"', join(homedir(), 'Dokumente')],
    ['XDG_DOCUMENTS_DIR="/data/papers"', '/data/papers'],
    ['XDG_DOCUMENTS_DIR="$HOME/"', join(homedir(), 'Documents')],
    ['XDG_MUSIC_DIR="$HOME/Musik"', join(homedir(), 'Documents')],
  ])('the Documents folder is found from the line %s', (names, documents) => {
    writeFileSync(join(home, 'user-dirs.dirs'), `# names\n${names}\n`);
    expect(open().documents).toBe(documents);
  });
});
