/*
 * Starts the built application under good and bad conditions, and checks its first page, its
 * output, its exit code and the files it leaves. The conditions include a missing configuration, a
 * stale lock, a damaged database, a hanging browser and two copies at once. The started
 * application is usually kept in `app`, which is closed after each test. The two tests that don't
 * use `app` have to end their copies themselves.
 */
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { afterEach, expect, it } from 'vitest';
import { findBrowser } from '../../src/shell/browser.ts';
import { BACK_END_SCRIPT } from '../build.ts';
import { type Application, launch, newUserData, startApplication } from './application.ts';

/**
 * Names under `.example` are reserved, so no real server stands behind this address. The tests
 * only look for it on the page.
 */
const SERVER = { serverUrl: 'https://lab.example' };
/** The exit code after a signal. On Windows a signal ends the process at once, without a code. */
const SIGNALLED = process.platform === 'win32' ? null : 0;

let app: Application | undefined;
afterEach(async () => {
  await app?.close();
  // Cleared, so that a test that doesn't set `app` won't close the application of an earlier test
  // a second time.
  app = undefined;
});

const shownText = async (started: Application) => {
  // The body has no useful text until the page has drawn its heading.
  await started.page.getByRole('heading', { level: 1 }).waitFor();
  return started.page.locator('body').innerText();
};

it('shows the name of the missing configuration file', async () => {
  // Starts the back end directly, since `npm start` would provide a demo lab.
  app = await startApplication({ script: BACK_END_SCRIPT });
  const text = await shownText(app);
  expect(text).toContain('Setup needed');
  expect(text).toContain(join(app.userData, 'lab-config.json'));
  expect(text).toContain('serverUrl');
  expect(existsSync(join(app.userData, 'lab.sqlite'))).toBe(false);
});

it('provides a demo lab on a computer without a server', async () => {
  const started = await startApplication();
  app = started;
  // The port differs from run to run. The group captures the whole address from the output, and
  // the page must show the same one.
  const address = /open at (http:\/\/127\.0\.0\.1:\d+)/;
  await expect.poll(() => started.output()).toMatch(address);
  expect(await shownText(started)).toContain(address.exec(started.output())?.[1]);
});

it('creates only one demo lab when it is started twice at the same time', async () => {
  const userData = newUserData();
  const copies = [launch({ userData }), launch({ userData })];
  // The copy that ends first must have given way on purpose, with code 0. The other must still be
  // running, which the next two lines check.
  expect(await Promise.race(copies.map(copy => copy.ended))).toBe(0);
  const [first, ...others] = copies.filter(({ process }) => process.exitCode === null);
  expect(others).toEqual([]);
  await expect.poll(() => first?.output()).toContain('[lab] PDF drawing is ready.');
  // Both copies could have begun to make a lab before one gave way. Only the survivor may have
  // mentioned it.
  expect(copies.filter(copy => copy.output().includes('demo lab'))).toEqual([first]);
  first?.process.kill('SIGTERM');
  expect(await first?.ended).toBe(SIGNALLED);
});

it('opens its window on a computer that was renamed after a power failure', async () => {
  const userData = newUserData();
  mkdirSync(join(userData, 'window'));
  // Chromium marks a profile in use with a link to the computer's name and a process id. This one
  // names another computer, so Chromium by itself would take the profile to be in use elsewhere
  // and not open it.
  symlinkSync('old-name-4242', join(userData, 'window/SingletonLock'));
  app = await startApplication({ userData, config: SERVER });
  expect(await shownText(app)).toContain('https://lab.example');
});

it('opens an encrypted database and asks for an activation code', async () => {
  const started = await startApplication({ config: SERVER });
  app = started;
  expect(await shownText(app)).toContain('https://lab.example');
  await expect.poll(() => started.output()).toContain('[lab] PDF drawing is ready.');
  // The mask removes the file type and leaves the permissions: 0o100600 becomes 0o600, readable
  // and writable for the owner alone. Windows has no such bits.
  if (process.platform !== 'win32') expect(statSync(join(app.userData, 'db-key.enc')).mode & 0o777).toBe(0o600);
  expect(readdirSync(app.userData)).toContain('lab.sqlite-wal');
  for (const file of ['lab.sqlite', 'lab.sqlite-wal']) {
    // Fresh changes may so far be only in the log file, so both files are searched. Reading as
    // latin1 turns each byte into one character, so no byte is lost.
    expect(readFileSync(join(app.userData, file)).toString('latin1')).not.toMatch(/SQLite format|CREATE TABLE|patient/);
  }
});

it('copies the lab to an activated computer, even if its window is closed and opened again meanwhile', async () => {
  // A server that never responds, so the first copy is still unfinished when the application is started again.
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const config = { serverUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
  const env = {
    ORVANE_LAB_COMPUTER_TOKEN: 'token',
    ORVANE_LAB_COMPUTER_ID: '0190a000-0000-7000-8000-000000000001',
    ORVANE_LAB_ID: '0190a000-0000-7000-8000-000000000002',
  };
  const userData = newUserData();
  const start = async () => {
    app = await startApplication({ userData, config, env });
    expect(await shownText(app)).toContain('This computer is copying its lab from the server');
    return app;
  };
  const first = await start();
  // Listens before the page is closed, since the event could otherwise pass unnoticed.
  const isClosed = new Promise(resolve => first.browser.on('disconnected', resolve));
  await Promise.all([isClosed, first.page.close()]);
  // Doesn't wait for the first application to end, so the second starts in the same folder while
  // the first may still be busy with its copy.
  await start();
  expect(await first.ended).toBe(0);
  // The requests were never answered, and their open connections would keep the server from
  // closing.
  server.closeAllConnections();
  server.close();
});

it.runIf(process.platform !== 'win32')(
  'ends and can be started again if the browser hangs after its window has closed',
  async () => {
    const userData = newUserData();
    const program = join(userData, 'hanging-browser');
    const processId = join(userData, 'process-id');
    // Notes the shell's process id, ignores the polite signal to end, and runs the real browser.
    // Once the window has closed, `exec` turns the same process into a long sleep that still
    // ignores that signal, so it has to be killed by force.
    const script = `echo $$ > '${processId}'; trap '' TERM; '${findBrowser(process.env.ORVANE_BROWSER)}' "$@"; exec sleep 600`;
    writeFileSync(program, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    const start = () => startApplication({ userData, config: SERVER, env: { ORVANE_BROWSER: program } });
    const first = await start();
    await first.page.close();

    const second = await start();
    expect(await first.ended).toBe(0);
    expect(await shownText(second)).toContain('https://lab.example');
    await second.close();
    // Signal 0 only asks whether the process exists. ESRCH means that it is gone.
    expect(() => process.kill(Number(readFileSync(processId, 'utf8')), 0)).toThrow('ESRCH');
  },
);

it.runIf(process.platform === 'linux')('refuses to start without a key store and makes no database', async () => {
  // Starts the back end directly, since `npm start` would provide a key store.
  app = await startApplication({
    config: SERVER,
    script: BACK_END_SCRIPT,
    env: { DBUS_SESSION_BUS_ADDRESS: 'unix:path=/nowhere' },
  });
  expect(await shownText(app)).toContain('Encryption is not available');
  expect(readdirSync(app.userData).filter(name => /lab\.sqlite|db-key/.test(name))).toEqual([]);
  expect(app.output()).toContain('[lab] Refusing to start: encryption is unavailable.');
});

it('shows the error code of a database that cannot be opened, and does not change the file', async () => {
  const userData = newUserData();
  // 15 characters repeated 1000 times give a file of 15,000 bytes that doesn't begin with the
  // header of a database.
  const damaged = 'not a database '.repeat(1000);
  writeFileSync(join(userData, 'lab.sqlite'), damaged);
  app = await startApplication({ userData, config: SERVER });
  expect(await shownText(app)).toMatch(/The local database could not be opened[\s\S]*SQLITE_NOTADB/);
  expect(readFileSync(join(userData, 'lab.sqlite'), 'utf8')).toBe(damaged);
});
