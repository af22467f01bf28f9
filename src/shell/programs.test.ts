// Tests how programs of the desktop are called. Small scripts on PATH replace them and record their arguments.
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { showOpenDialog, showSaveDialog } from './file-dialogs.ts';
import { openLink, openPath, showInFolder } from './outside.ts';

let folder: string;
// With PATH reduced to a new, empty folder, programs installed on the computer can't be found.
// DISPLAY is set so that the dialogs are tried even when the tests run without a display.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-programs-'));
  vi.stubEnv('PATH', folder);
  vi.stubEnv('DISPLAY', ':0');
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

/**
 * The script writes each argument on its own line, then runs `does`. Every call overwrites
 * `called`, so only the latest call can be read. The mode matters, because `findProgram` skips
 * files that aren't executable.
 */
const standIn = (name: string, does: string) =>
  writeFileSync(join(folder, name), `#!/bin/sh\nprintf '%s\\n' "$@" > '${folder}/called'\n${does}\n`, { mode: 0o755 });
const calledWith = () => readFileSync(join(folder, 'called'), 'utf8').trimEnd().split('\n');

const PDF = { label: 'PDF', extensions: ['pdf'] };
/**
 * Nothing keeps the controller, so this signal never aborts.
 */
const end = new AbortController().signal;
const save = (until = end) => showSaveDialog({ ...PDF, proposedPath: '/home/me/R1 Asha.pdf' }, until);

describe.runIf(process.platform === 'linux')('file dialogs', () => {
  it('suggest a path and return the chosen one', async () => {
    standIn('zenity', "echo '/home/me/Asha & co.pdf'");
    expect(await save()).toBe('/home/me/Asha & co.pdf');
    expect(calledWith()).toContain('--filename=/home/me/R1 Asha.pdf');
    expect(calledWith()).toContain('--file-filter=PDF | *.pdf');
  });

  it('return nothing if the user cancels', async () => {
    standIn('kdialog', 'exit 1');
    expect(await showOpenDialog({ label: 'Price list (CSV or Excel)', extensions: ['csv', 'xlsx'] }, end)).toBeUndefined();
    expect(calledWith()).toContain('Price list (CSV or Excel) (*.csv *.xlsx)');
  });

  it('are cancelled when the user leaves, and never open for a user who has left', async () => {
    // `exec` lets `sleep` keep the shell's process number, so the number in the file belongs to
    // the process that must end. `sleep` needs its full path, because PATH holds only the test
    // folder.
    standIn('zenity', `echo $$ > '${folder}/process'; exec /bin/sleep 60`);
    const person = new AbortController();
    const chosen = save(person.signal);
    // The pattern demands the line break too, so the number is read only once it is complete.
    await expect.poll(() => existsSync(join(folder, 'process')) && readFileSync(join(folder, 'process'), 'utf8')).toMatch(/\d\n/);
    person.abort();
    expect(await chosen).toBeUndefined();
    const process = Number(readFileSync(join(folder, 'process'), 'utf8'));
    // `runProgram` resolves at the abort itself, so the process may outlive the answer for a
    // moment.
    await expect.poll(() => existsSync(`/proc/${process}`)).toBe(false);

    // Removes the record of the first dialog. Otherwise, it would look as if the second call had
    // started a program.
    rmSync(join(folder, 'called'));
    expect(await save(person.signal)).toBeUndefined();
    expect(existsSync(join(folder, 'called'))).toBe(false);
  });

  it('report an error if the dialog couldn’t be shown, not a cancellation', async () => {
    // The exit code is 1, as for the cancelled dialog above, but here there is also a message on
    // stderr.
    standIn('zenity', "echo 'Gtk-WARNING: cannot open display: ' >&2; exit 1");
    await expect(save()).rejects.toThrow('zenity ended with 1');
    rmSync(join(folder, 'zenity'));
    await expect(save()).rejects.toThrow('install zenity or kdialog');
  });

  it('without a display, save the file under the proposed path and replace no other file', async () => {
    vi.stubEnv('DISPLAY', undefined);
    vi.stubEnv('WAYLAND_DISPLAY', undefined);
    // The test doesn't create `Documents`. Writing the file below works only because the first
    // call has made the folder.
    const proposedPath = join(folder, 'Documents', 'R1 Asha.pdf');
    expect(await showSaveDialog({ ...PDF, proposedPath }, end)).toBe(proposedPath);
    writeFileSync(proposedPath, 'an earlier one');
    expect(await showSaveDialog({ ...PDF, proposedPath }, end)).toBe(join(folder, 'Documents', 'R1 Asha (2).pdf'));
  });
});

describe.runIf(process.platform === 'linux')('opening outside the application', () => {
  it('reports whether a file could be opened', async () => {
    // Failures come back as text, not as a rejection: first for a missing program, later for exit
    // code 3.
    expect(await openPath('/tmp/a.pdf')).toBe('xdg-open is not installed');
    standIn('xdg-open', 'exit 0');
    expect(await openPath('/tmp/a.pdf')).toBe('');
    standIn('xdg-open', 'exit 3');
    expect(await openPath('/tmp/a.pdf')).toBe('xdg-open ended with 3');
  });

  it('opens only web addresses', async () => {
    standIn('xdg-open', 'exit 0');
    await openLink('https://lab.example/?text=a%20b');
    expect(calledWith()).toEqual(['https://lab.example/?text=a%20b']);
    rmSync(join(folder, 'called'));
    await expect(openLink('file:///etc/passwd')).rejects.toThrow();
    expect(existsSync(join(folder, 'called'))).toBe(false);
  });

  it('shows the folder if the file manager can’t select a file', async () => {
    standIn('dbus-send', 'exit 0');
    await showInFolder('/tmp/Verma, Asha.pdf');
    // The comma must arrive as `%2C`, because `dbus-send` splits an array at commas.
    expect(calledWith()).toContain('array:string:file:///tmp/Verma%2C%20Asha.pdf');
    standIn('dbus-send', 'exit 1');
    standIn('xdg-open', 'exit 0');
    await showInFolder('/tmp/Verma, Asha.pdf');
    // The failed `dbus-send` also wrote `called`, but `xdg-open` ran later and replaced it.
    expect(calledWith()).toEqual(['/tmp']);
  });
});
