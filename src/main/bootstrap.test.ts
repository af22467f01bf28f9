/*
 * Starts the back end through `bootstrap` in a temporary folder and checks what it reports, logs
 * and leaves on disk. The first group covers starts that are refused, where `runtime` is null. The
 * second group activates the computer against a real lab server on this machine and follows the
 * requests that are sent. Each test gets a new folder and a new list of log lines. Every start is
 * remembered in `started`, so that its database is closed before the folder is removed.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { activationCode, demoSetup } from '../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../dev/lab-server/src/index.ts';
import { SafeStorageKeyProvider } from '../core/db/key-file.ts';
import { openEncryptedDatabase } from '../core/db/open.ts';
import type { Fetch } from '../core/sync/http.ts';
import type { SafeStorage } from '../shell/index.ts';
import { type BootstrapOptions, type Bootstrapped, bootstrap } from './bootstrap.ts';

const SERVER = 'https://lab.example';
/**
 * Reversing the bytes takes the place of encryption. `Buffer.from(sealed)` copies the bytes first,
 * because `reverse` works in place and would otherwise change the caller's buffer.
 */
const safeStorage: SafeStorage = {
  isEncryptionAvailable: () => true,
  getSelectedStorageBackend: () => 'secret_service',
  encryptString: text => Buffer.from(text).reverse(),
  decryptString: sealed => Buffer.from(sealed).reverse().toString(),
};

let folder: string;
let logged: string[];
const started: Bootstrapped[] = [];
const log = { info: () => {}, warn: (line: string) => logged.push(line), error: (line: string) => logged.push(line) };

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-bootstrap-'));
  logged = [];
});
afterEach(async () => {
  // `splice(0)` returns all starts and empties the list at once, so the next test doesn't close
  // them again. A refused start has no runtime to close.
  for (const { runtime } of started.splice(0)) await runtime?.core.close();
  rmSync(folder, { recursive: true });
});

/**
 * Starts as a packaged application without environment variables, unless `options` says otherwise.
 */
function start(options: Partial<BootstrapOptions> = {}): Bootstrapped {
  const made = bootstrap({
    userDataDir: folder,
    isPackaged: true,
    env: {},
    safeStorage,
    log,
    appVersion: '1.2.3',
    builtInServerUrl: SERVER,
    // By default each request fails, so a test reaches a server only if it passes its own `fetch`.
    fetch: () => Promise.reject(new Error('No connection')),
    ...options,
  });
  started.push(made);
  return made;
}

describe('a start that can’t open the database', () => {
  const dbPath = () => join(folder, 'lab.sqlite');
  // Uses the same two paths as `bootstrap`, so a later `start()` opens this database with the same
  // key.
  const makeDatabase = () => openEncryptedDatabase(dbPath(), new SafeStorageKeyProvider(safeStorage, join(folder, 'db-key.enc')));

  it('reports a missing configuration first and creates no files', () => {
    writeFileSync(join(folder, 'lab-config.json'), '{"serverUrl": "http://lab.example"}');
    expect(start()).toEqual({
      startup: { status: 'setup-needed', configPath: join(folder, 'lab-config.json'), problems: ['serverUrl'] },
      runtime: null,
    });
    // Neither the database nor its key may exist, so the configuration has to be checked before
    // either is created.
    expect(readdirSync(folder)).toEqual(['lab-config.json']);
  });

  it('never creates a database without encryption', () => {
    // `isEncryptionAvailable` still returns true here, so the name of the backend alone must lead
    // to the refusal.
    const plain = { ...safeStorage, getSelectedStorageBackend: () => 'basic_text' };
    expect(start({ safeStorage: plain })).toEqual({ startup: { status: 'encryption-unavailable' }, runtime: null });
    expect(readdirSync(folder)).toEqual([]);
    expect(logged).toEqual(['Refusing to start: encryption is unavailable.']);
  });

  it('leaves a database of a newer version unchanged', () => {
    const db = makeDatabase();
    db.pragma('user_version = 1000');
    db.close();
    expect(start()).toEqual({ startup: { status: 'database-too-new' }, runtime: null });
    expect(logged).toEqual(['Refusing to start: the database is newer than this app.']);
  });

  it('reports a damaged file with the database’s error code', () => {
    makeDatabase().close();
    writeFileSync(dbPath(), 'no database');
    expect(start()).toEqual({ startup: { status: 'database-error', code: 'SQLITE_NOTADB' }, runtime: null });
    expect(logged).toEqual(['Refusing to start: the database could not be opened (SQLITE_NOTADB).']);
  });

  it('reports after ten seconds that another program still has the file locked', () => {
    mkdirSync(dbPath()); // a folder in place of the file can't be opened either
    // The first reading is 0 and every later one is 10,001 ms, so the ten seconds are over without
    // any real waiting.
    vi.spyOn(performance, 'now').mockReturnValueOnce(0).mockReturnValue(10_001);
    expect(start().startup).toEqual({ status: 'database-error', code: expect.stringMatching('^SQLITE_CANTOPEN') });
  });

  it('reports a full disk, not missing encryption, if the key can’t be saved', () => {
    // The key is sealed before it is saved, so an error with the code `ENOSPC` at this step acts
    // like a full disk. `refusalOf` then reports `DISK_FULL` instead of the error's own code.
    const encryptString = () => {
      throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });
    };
    expect(start({ safeStorage: { ...safeStorage, encryptString } }).startup).toEqual({
      status: 'database-error',
      code: 'DISK_FULL',
    });
  });
});

describe('an activation', () => {
  const IN_AN_HOUR = new Date(Date.now() + 3_600_000).toISOString();
  let server: LabServer;
  let asked: string[];
  // `bootstrap` wraps this function in `withAppVersion`, so the version header is already set when
  // the request is noted. The request then really goes to the server.
  const recording: Fetch = (url, init) => {
    asked.push(`${url.pathname} ${new Headers(init?.headers).get('orvane-app-version')}`);
    return fetch(url, init);
  };
  beforeEach(async () => {
    asked = [];
    server = await startLabServer({ file: null, setup: demoSetup });
    server.lab.set('activationCodes', [activationCode('GOOD-CODE', 'A', IN_AN_HOUR)]);
  });
  afterEach(() => server.close());
  // Environment variables are read only if the application isn't packaged. `server.url` is read at
  // each call, because each test has its own server.
  const startHere = () => start({ isPackaged: false, env: { ORVANE_SERVER_URL: server.url }, fetch: recording });
  const activations = () => asked.filter(request => request.startsWith('/lab-computers/activate')).length;

  it('makes a new computer ready, now and after every restart', async () => {
    const { startup, runtime } = startHere();
    expect(startup).toEqual({ status: 'activation-needed', serverUrl: server.url });
    expect(logged).toEqual(['Syncing over plain http, which is allowed for the development setup only.']);
    await expect(runtime?.activate('BAD-CODE', 'Front desk')).rejects.toMatchObject({
      code: 'INVALID_LAB_COMPUTER_ACTIVATION_CODE',
    });
    expect(runtime?.core.identity()).toBeNull();

    // Two activations at once, as after a double click.
    const [first, second] = [runtime?.activate('GOOD-CODE', 'Front desk'), runtime?.activate('GOOD-CODE', 'Front desk')];
    // The first call sets `isUnderWay` before it waits for anything, so the second is refused
    // without a request.
    await expect(second).rejects.toMatchObject({ code: 'INVALID_REQUEST' });
    await first;
    // One request was for `BAD-CODE` and one for the first `GOOD-CODE`.
    expect(activations()).toBe(2);
    expect(runtime?.core.identity()).toMatchObject({ labName: server.lab.setup.lab.name });
    await vi.waitFor(async () => expect(await runtime?.core.sync.status()).toMatchObject({ firstSync: null }), 20_000);
    expect(new Set(asked.map(request => request.split(' ')[1]))).toEqual(new Set(['1.2.3']));

    await runtime?.core.close();
    // This start is already closed, so it is taken off the list that `afterEach` closes.
    started.pop();
    expect(startHere().startup).toEqual({ status: 'ready' });
  });

  it('that couldn’t be saved is saved at the next attempt, without a new code', async () => {
    const { runtime } = startHere();
    // Only the first call fails. The next one reaches the real `activate`, and the spy counts
    // both.
    const save = vi.spyOn(runtime?.core ?? expect.fail(), 'activate').mockRejectedValueOnce(new RangeError('disk full'));
    await expect(runtime?.activate('GOOD-CODE', 'Front desk')).rejects.toMatchObject({ code: 'INVALID_REQUEST' });
    expect(logged.at(-1)).toBe('The activation could not be saved (RangeError).');
    // This code is never sent, because the identity received for `GOOD-CODE` is still held and is
    // stored now. That makes one activation request and two attempts to save.
    await runtime?.activate('another', 'another');
    expect([activations(), save.mock.calls.length]).toEqual([1, 2]);
    expect(runtime?.core.identity()).not.toBeNull();
  });

  it('is refused if environment variables provide the identity', async () => {
    const [token, id, lab] = ['ORVANE_LAB_COMPUTER_TOKEN', 'ORVANE_LAB_COMPUTER_ID', 'ORVANE_LAB_ID'];
    const env = { ORVANE_SERVER_URL: server.url, [token]: 'token', [id]: randomUUID(), [lab]: randomUUID() };
    const { startup, runtime } = start({ isPackaged: false, env });
    expect(startup).toEqual({ status: 'ready' });
    // `core.identity()` already returns the identity from the variables, so the attempt ends
    // before any request.
    await expect(runtime?.activate('GOOD-CODE', 'Front desk')).rejects.toMatchObject({ code: 'INVALID_REQUEST' });
  });
});
