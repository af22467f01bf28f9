import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { CHECK_EVERY_MS, createUpdater, FIRST_CHECK_MS, type UpdaterDeps } from './updater.ts';

const installer = Buffer.alloc(300_000, 'installer ');
const sha256 = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex');
/**
 * Newer than the 1.1.9 that `open` uses as the application's version, so it is offered by default.
 * The space in the file name shows that addresses are encoded.
 */
const PUBLISHED = { version: '1.2.0', file: 'Orvane 1.2.0.exe', sha256: sha256(installer), size: installer.length };

let folder: string;
let feed: unknown;
/** Handles the requests for an installer. */
let serve: RequestListener;
let asked: string[];
const server = createServer((request, response) => {
  asked.push(request.url ?? '');
  // If `feed` is undefined, `JSON.stringify` returns undefined and the body is empty, which isn't
  // valid JSON.
  if (request.url === '/latest.json') response.end(JSON.stringify(feed));
  else serve(request, response);
});

function* endless() {
  while (true) yield installer;
}

/**
 * Always writes a `win-x64` entry, which is the type of computer that `open` imitates by default.
 */
const publish = (change: object = {}) => {
  feed = { platforms: { 'win-x64': { ...PUBLISHED, ...change } } };
};

beforeEach(async () => {
  // Only these timers are faked. Network and file access go on in real time, so their results must
  // be waited for.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
  folder = mkdtempSync(join(tmpdir(), 'orvane-updates-'));
  asked = [];
  publish();
  serve = (_, response) => response.end(installer);
  // Port 0 lets the system choose a free port, which `open` reads from the server's address.
  await new Promise<void>(listening => server.listen(0, '127.0.0.1', listening));
});

afterEach(async () => {
  vi.useRealTimers();
  // `close` waits for open connections, so an answer that never ends would block it if they
  // weren't closed first.
  server.closeAllConnections();
  await new Promise(closed => server.close(closed));
  rmSync(folder, { recursive: true });
});

function open(changed: Partial<UpdaterDeps> = {}) {
  const events: string[] = [];
  const updater = createUpdater({
    downloadsUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    allowHttp: true,
    appVersion: '1.1.9',
    appName: 'Orvane',
    platform: 'win32',
    arch: 'x64',
    dir: join(folder, 'orvane-update'),
    log: { info: () => {}, warn: line => events.push(line), error: line => events.push(line) },
    required: async () => false,
    openInstaller: async ({ path }) => void events.push(`open ${path}`),
    installOnQuit: ({ path }) => void events.push(`install ${path}`),
    quit: () => events.push('quit'),
    ...changed,
  });
  const shows = (status: object) => vi.waitFor(async () => expect(await updater.status()).toMatchObject(status), 20_000);
  // Returns as soon as a new request has reached the server. The updater may not have handled the
  // answer yet, so tests wait with `shows` before they rely on it.
  const check = async () => {
    const before = asked.length;
    await vi.advanceTimersByTimeAsync(CHECK_EVERY_MS);
    await vi.waitFor(() => expect(asked.length).toBeGreaterThan(before), 20_000);
  };
  updater.start();
  return { updater, events, shows, check };
}

const target = () => join(folder, 'orvane-update', '1.2.0', PUBLISHED.file);

it('offers, downloads and installs a newer version, and finds the downloaded installer after a restart', async () => {
  // The installer's own address only redirects, so each real transfer appears in `asked` as
  // `/store`.
  serve = ({ url }, response) => {
    if (url === '/store') response.end(installer);
    else response.writeHead(302, { location: '/store' }).end();
  };
  const app = open();
  await vi.advanceTimersByTimeAsync(FIRST_CHECK_MS);
  await app.shows({ state: 'available', version: '1.2.0', platform: 'win', appName: 'Orvane', progress: 0 });
  // Two downloads at the same time must share one transfer; otherwise the installer's address
  // would be listed twice below.
  await Promise.all([app.updater.download(), app.updater.download()]);
  await app.shows({ state: 'ready', progress: 1, failure: null });
  expect(asked).toEqual(['/latest.json', '/1.2.0/Orvane%201.2.0.exe', '/store']);
  expect(readFileSync(target())).toEqual(installer);
  if (process.platform !== 'win32') expect(statSync(join(folder, 'orvane-update')).mode & 0o777).toBe(0o700);
  await app.updater.install();
  expect(app.events).toEqual([`install ${target()}`, 'quit']);

  // The second updater uses the same folder, where the finished installer still lies.
  const restarted = open();
  await restarted.check();
  await restarted.shows({ state: 'available' });
  await restarted.updater.download();
  await restarted.shows({ state: 'ready', progress: 1 });
  // Counts the transfers of both updaters: the second found a file with the right size and hash
  // and fetched nothing.
  expect(asked.filter(path => path === '/store')).toHaveLength(1);
});

// A broken connection or a 404 gives FAILED, even though the 404 carries the right bytes. The
// others give DAMAGED: the short file ends normally at 299,999 bytes, and the endless one is
// stopped once more than 300,000 have arrived.
it.each<[string, RequestListener, string]>([
  [
    'cut off halfway',
    (_, response) => response.writeHead(200).write(installer.subarray(0, 150_000), () => response.destroy()),
    'FAILED',
  ],
  ['not there', (_, response) => response.writeHead(404).end(installer), 'FAILED'],
  ['of the same size but another content', (_, response) => response.end(Buffer.alloc(installer.length)), 'DAMAGED'],
  ['too short', (_, response) => response.end(installer.subarray(1)), 'DAMAGED'],
  ['without an end', (_, response) => void Readable.from(endless()).pipe(response), 'DAMAGED'],
])('deletes an installer that is %s, and downloads it again from the start', async (_, answer, failure) => {
  const app = open();
  await app.check();
  await app.shows({ state: 'available' });
  const whole = serve;
  // The server looks up `serve` for each request, so the new handler applies without a restart.
  serve = answer;
  await app.updater.download();
  await app.shows({ state: 'failed', failure });
  expect(app.events).toEqual([`The update download failed (${failure}).`]);
  // The version's folder stays, but the `.part` file in it must be gone.
  expect(readdirSync(join(folder, 'orvane-update', '1.2.0'))).toEqual([]);
  serve = whole;
  await app.updater.download();
  await app.shows({ state: 'ready', failure: null });
});

it('keeps showing a failure, but uses a corrected entry for the next attempt', async () => {
  // The hash has a valid form, so the entry is still offered; the mismatch shows only after the
  // download.
  publish({ sha256: '0'.repeat(64) });
  const app = open();
  await app.check();
  await app.shows({ state: 'available' });
  await app.updater.download();
  // Progress is already 1, because the hash is compared only after the last byte has arrived.
  await app.shows({ state: 'failed', failure: 'DAMAGED', progress: 1 });
  publish();
  await app.check();
  await app.updater.download();
  await app.shows({ state: 'ready' });
});

it('never installs a file that was changed after the download', async () => {
  const app = open();
  await app.check();
  await app.shows({ state: 'available' });
  await app.updater.download();
  // The new content has the same length, so only the hash can reveal the change.
  writeFileSync(target(), Buffer.alloc(installer.length, 'swapped'));
  await app.updater.install();
  await app.shows({ state: 'failed', failure: 'DAMAGED' });
  expect(app.events).toEqual(['The downloaded installer is no longer what was published.']);
  // The changed file no longer matches, so it is deleted and fetched again.
  await app.updater.download();
  await app.shows({ state: 'ready' });
});

it.runIf(process.platform !== 'win32')('never downloads into a folder that is a link', async () => {
  const app = open();
  // The link leads to a real folder, which `mkdir` accepts. `lstat` looks at the link itself and
  // so notices it.
  symlinkSync(mkdtempSync(join(folder, 'elsewhere-')), join(folder, 'orvane-update'));
  await app.check();
  await app.shows({ state: 'available' });
  await app.updater.download();
  await app.shows({ state: 'failed', failure: 'FAILED' });
});

it('opens the disk image on a Mac, and reports if that fails', async () => {
  feed = { platforms: { 'mac-arm64': PUBLISHED } };
  // Fails only on the first call; later calls return undefined, which counts as success.
  const openInstaller = vi.fn<UpdaterDeps['openInstaller']>().mockRejectedValueOnce(new Error('no application'));
  const app = open({ platform: 'darwin', arch: 'arm64', openInstaller });
  await app.check();
  await app.shows({ state: 'available', platform: 'mac' });
  await app.updater.download();
  await app.updater.install();
  await app.shows({ state: 'failed', failure: 'FAILED' });
  await app.updater.download();
  await app.updater.install();
  await app.shows({ state: 'opened' });
  publish({ version: '1.3.0' });
  await app.check();
  await app.shows({ state: 'opened', version: '1.2.0' });
});

it('checks at once when the server first requires an update, and withdraws an offer that is no longer published', async () => {
  const app = open({ required: async () => true });
  // The clock wasn't moved to a check: asking for the status while an update is required is enough
  // to start one.
  await app.shows({ state: 'available', required: true });
  await app.updater.status();
  // Asking again while the update is still required starts no second check.
  expect(asked).toHaveLength(1);
  // This is the running version, so the feed no longer holds anything newer.
  publish({ version: '1.1.9' });
  await app.check();
  await app.shows({ state: 'none', version: null });
});

it.each<[string, Partial<UpdaterDeps>]>([
  ['a computer that nothing is published for', { platform: 'linux' }],
  ['a build without a downloads address', { downloadsUrl: '' }],
  ['an installed copy whose downloads address is not https', { allowHttp: false }],
])('never checks for updates on %s', async (_, deps) => {
  // If the question whether an update is required fails, the status must still arrive, with
  // `required` false.
  const app = open({ ...deps, required: () => Promise.reject(new Error('closed')) });
  await vi.advanceTimersByTimeAsync(CHECK_EVERY_MS);
  await app.shows({ state: 'none', platform: null, required: false });
  expect(asked).toEqual([]);
});

it('changes nothing if the feed can’t be read, and stops when told to', async () => {
  const app = open();
  await app.check();
  await app.shows({ state: 'available' });
  feed = undefined;
  await app.check();
  await vi.waitFor(() => expect(app.events).toEqual(['The update check failed; it is tried again later.']), 20_000);
  await app.shows({ state: 'available' });
  app.updater.stop();
  await vi.advanceTimersByTimeAsync(CHECK_EVERY_MS);
  // Both requests come from the checks before `stop`; the interval after it adds none.
  expect(asked).toHaveLength(2);
  // Checking alone creates no folder; only a download does.
  expect(existsSync(join(folder, 'orvane-update'))).toBe(false);
});
