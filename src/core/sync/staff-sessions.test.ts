// Tests logins with the real database, lab server and password hashing.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { inspect } from 'node:util';
import { LocalAuditLog, SessionManager } from '@orvane/application';
import { REAL_HASHER } from '@orvane/auth-node';
import { loginResponseSchema } from '@orvane/contracts';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { DEMO_PASSWORD, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import type { Fetch } from './http.ts';
import { HttpAuthGateway } from './http-auth-gateway.ts';
import { setUpTestComputer, type TestComputer } from './test/enrol.ts';

const DAY_MS = 86_400_000;
const GUESS = 'mistyped password';

vi.setConfig({ testTimeout: 60_000 });

/** Remembers the result of `work` for each input, so that slow work runs only once. */
function once<Input extends string[], Outcome>(work: (...input: Input) => Promise<Outcome>) {
  // Holds promises rather than results, so that a second call during slow work waits for the first
  // one instead of starting again. A rejected promise is remembered too.
  const outcomes = new Map<string, Promise<Outcome>>();
  return (...input: Input): Promise<Outcome> => {
    // JSON keeps the borders between the inputs: "ab", "c" and "a", "bc" get different keys.
    const key = JSON.stringify(input);
    const outcome = outcomes.get(key) ?? work(...input);
    outcomes.set(key, outcome);
    return outcome;
  };
}

/** The real password hashing. It needs a third of a second for each hash and check, so results are remembered. */
const hasher = { hash: once(REAL_HASHER.hash), verify: once(REAL_HASHER.verify) };

let folder: string;
let server: LabServer;
let computer: TestComputer;
let gateway: HttpAuthGateway;
let sessions: SessionManager;
/** How many milliseconds this computer's clock is ahead of the real time. */
let ahead: number;
/**
 * Read by `recordingTokens`, so it cuts off requests that go through `gateway`.
 */
let online: boolean;
/** The session tokens that the server issued. */
let tokens: string[];
/** The errors of failed logins and confirmations. */
let errors: unknown[];

/**
 * Reads `ahead` at each call, so a test can move the time for a session manager that already
 * exists.
 */
const clock = { now: () => new Date(Date.now() + ahead) };

const recordingTokens: Fetch = async (url, init) => {
  // An error message with as much detail as a failing connection can have, to check that nothing secret is passed on.
  if (!online) throw new Error(`No connection for ${inspect(init)}`);
  const answer = await fetch(url, init);
  if (url.pathname === '/auth/login' && answer.ok) {
    // A response body can be read once, and the gateway still needs it. So the token is taken from
    // a copy.
    const login = loginResponseSchema.parse(await answer.clone().json());
    tokens.push((login.status === 'ok' ? login.token : login.changeToken) ?? '');
  }
  return answer;
};

/**
 * Creates a session manager on the computer's existing store. A second call during a test acts
 * like a restart of the application: what was in memory is gone, and what was stored remains.
 */
const start = (verify = hasher.verify) => {
  const audit = new LocalAuditLog({ outbox: computer.store.auditOutbox, clock, ids: { next: () => randomUUID() } });
  return new SessionManager({
    store: computer.store.logins,
    gateway,
    hasher: { ...hasher, verify },
    clock,
    // Resolves at once, so that pauses the session manager asks for don't slow down the tests.
    delay: async () => {},
    audit: (action, actorId) => audit.record(action, actorId),
  });
};

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lab-'));
  server = await startLabServer({ file: join(folder, 'lab.jsonl'), setup: demoSetup });
  computer = await setUpTestComputer(server);
  await computer.sync.runOnce();
  // These variables are shared by all tests in the file, so each test has to start with fresh
  // values.
  [ahead, online, tokens, errors] = [0, true, [], []];
  gateway = new HttpAuthGateway({
    baseUrl: server.url,
    getLabComputerToken: () => computer.enrolled.labComputerToken,
    fetch: recordingTokens,
  });
  sessions = start();
});
afterEach(async () => {
  // The computer and the server are closed before the folder with the server's file is deleted.
  await computer.close();
  await server.close();
  rmSync(folder, { recursive: true });
});

const outcomeOf = async (check: Promise<unknown>) => {
  try {
    await check;
    // Means only that nothing was thrown. A login that ends with a required password change also
    // gives "ok", so the test for that case calls `sessions.login` directly.
    return 'ok';
  } catch (error) {
    errors.push(error);
    return (error as { code: string }).code;
  }
};
const login = (username: string, password: string) => outcomeOf(sessions.login(username, password));

describe('nobody can log in', () => {
  test('with a wrong password, by trying many passwords, or after the days of offline use are over', async () => {
    // A wrong password and an unknown user name get the same code, so the answer doesn't tell
    // which names exist.
    expect([await login('meera', GUESS), await login('stranger', DEMO_PASSWORD)]).toEqual(['INVALID_LOGIN', 'INVALID_LOGIN']);
    expect(await login('Meera', DEMO_PASSWORD)).toBe('ok');
    expect(sessions.state()).toMatchObject({ user: { name: 'Meera Chirakkal', offline: false }, lockMinutes: 15 });
    const { staffId } = sessions.current() ?? {};
    expect(await outcomeOf(sessions.pickLab(randomUUID()))).toBe('NO_LAB_ACCESS');

    for (let tries = 0; tries < 10; tries++) await login('meera', GUESS);
    // After too many attempts, even the right password is refused, although it would work offline.
    expect(await login('meera', DEMO_PASSWORD)).toBe('TOO_MANY_ATTEMPTS');

    sessions.logout();
    online = false;
    // Rekha's password is right, but she never logged in on this computer, so it can't be checked
    // without the server.
    expect([await login('meera', GUESS), await login('rekha', DEMO_PASSWORD)]).toEqual(['INVALID_LOGIN', 'INVALID_LOGIN']);
    expect(await login('meera', DEMO_PASSWORD)).toBe('ok');
    expect(sessions.current()).toMatchObject({ staffId, offline: true });

    // The clock now stands a minute past seven days after the online login, so the right password
    // is no longer enough without a connection.
    ahead = 7 * DAY_MS + 60_000;
    expect(await login('meera', DEMO_PASSWORD)).toBe('CONNECT_TO_LOG_IN');
  });

  test('on a computer that the lab has blocked, unless they logged in there before', async () => {
    expect(await login('meera', DEMO_PASSWORD)).toBe('ok');
    server.lab.set(
      'computers',
      server.lab.setup.computers.map(one => ({ ...one, blockedAt: server.lab.now() })),
    );
    expect(await outcomeOf(sessions.pickLab(server.lab.setup.lab.id))).toBe('FORBIDDEN');
    // The connection works, but the server refuses this computer. Meera gets in with what her
    // earlier login left here, which is why her session counts as offline. Rekha has nothing
    // stored here.
    expect([await login('rekha', DEMO_PASSWORD), await login('meera', DEMO_PASSWORD)]).toEqual(['INVALID_LOGIN', 'ok']);
    expect(sessions.current()).toMatchObject({ offline: true });
  });

  test('with the password that the lab gave them, until they have chosen their own', async () => {
    const { people } = server.lab.company;
    // People without a login keep their empty value, so that they don't get a login by this
    // change.
    server.lab.change({ people: people.map(one => ({ ...one, login: one.login && { ...one.login, mustChange: true } })) });
    expect(await sessions.login('meera', DEMO_PASSWORD)).toEqual({ status: 'password-change-required' });
    expect(sessions.state().status).toBe('logged-out');
    const change = (next: string) => outcomeOf(sessions.changeRequiredPassword(DEMO_PASSWORD, next));
    // Neither refusal uses up the pending change: the next call still succeeds without a new
    // login.
    expect([await change(DEMO_PASSWORD), await change('short')]).toEqual(['PASSWORD_UNCHANGED', 'INVALID_REQUEST']);
    expect(await change('jasmine by the jetty')).toBe('ok');
    expect([await login('meera', DEMO_PASSWORD), await login('meera', 'jasmine by the jetty')]).toEqual(['INVALID_LOGIN', 'ok']);
  });

  // On a busy computer, all measurements of one person can be slow by chance. So they are repeated if the test fails.
  test('by measuring the response time to find out which user names exist', { retry: 2 }, async () => {
    // Takes the real check instead of the remembered one. Otherwise the repeated wrong password
    // would be answered from the map, and the times would say nothing.
    sessions = start(REAL_HASHER.verify);
    // Leaves Meera's login on this computer, so that the offline round compares a person known
    // here with an unknown name.
    await login('meera', DEMO_PASSWORD);
    for (const connection of [true, false]) {
      online = connection;
      const fastest = { meera: Number.POSITIVE_INFINITY, stranger: Number.POSITIVE_INFINITY };
      // Each name gets three tries and its fastest one counts, since other work on the machine can
      // only add time. The mixed order keeps a slow phase from hitting just one name.
      for (const username of ['meera', 'stranger', 'stranger', 'meera', 'meera', 'stranger'] as const) {
        const began = performance.now();
        expect(await login(username, GUESS)).toBe('INVALID_LOGIN');
        fastest[username] = Math.min(fastest[username], performance.now() - began);
      }
      // Without the hash, a response would come many times sooner. A busy machine can't explain more than a factor of three.
      expect(fastest.stranger).toBeGreaterThan(fastest.meera / 3);
      // If Meera's fastest try takes 330 ms, the stranger's must lie between 110 and 990 ms.
      expect(fastest.stranger).toBeLessThan(fastest.meera * 3);
    }
  });
});

test('actions on an offline computer reach the lab’s audit log, for those who may read it', async () => {
  const readAudit = () => sessions.authenticated(token => gateway.listAudit(token, { limit: 2 }));
  await login('meera', DEMO_PASSWORD);
  // Meera may not read the log. Anjali, who logs in below, may.
  expect(await outcomeOf(readAudit())).toBe('FORBIDDEN');
  const { staffId } = sessions.current() ?? {};
  online = false;
  await login('stranger', GUESS);
  await login('meera', DEMO_PASSWORD);
  online = true;
  await computer.sync.runOnce();
  await login('anjali', DEMO_PASSWORD);
  // The newest entry comes first: Meera's offline login followed the stranger's failed one. The
  // failed one has no actor, because the name belongs to nobody.
  expect((await readAudit()).entries).toMatchObject([
    { action: 'staff-login.offline', actorId: staffId, actorName: 'Meera Chirakkal', labComputerName: 'Counter' },
    { action: 'staff-login.failed', actorId: null },
  ]);
});

test('a session leaves no password, PIN or token in log lines, errors, files or records', async () => {
  const lines: string[] = [];
  // The replacements keep the text instead of printing it, and return true as a successful write
  // does.
  const spies = [process.stdout, process.stderr].map(stream =>
    vi.spyOn(stream, 'write').mockImplementation(text => {
      lines.push(String(text));
      return true;
    }),
  );
  // Console output is caught separately, because a test runner can route it past the two streams.
  const consoles = (['log', 'info', 'warn', 'error', 'debug'] as const).map(level =>
    vi.spyOn(console, level).mockImplementation((...said) => void lines.push(inspect(said, { depth: null }))),
  );
  const [pin, wrongPin] = ['739164', '805273'];
  const states: unknown[] = [];
  try {
    await login('meera', GUESS);
    await login('meera', DEMO_PASSWORD);
    const { staffId = '' } = sessions.current() ?? {};
    await outcomeOf(sessions.setPin(pin, GUESS));
    expect(await outcomeOf(sessions.setPin(pin, DEMO_PASSWORD))).toBe('ok');
    await sessions.confirmSensitive(wrongPin);
    expect(await sessions.confirmSensitive(pin)).toBe(true);
    states.push(sessions.state());
    sessions.lock();
    await outcomeOf(sessions.unlockWithPin(staffId, wrongPin));
    await outcomeOf(sessions.unlockWithPassword(staffId, GUESS));
    expect(await outcomeOf(sessions.unlockWithPin(staffId, pin))).toBe('ok');
    states.push(sessions.state());
    online = false;
    expect(await outcomeOf(sessions.pickLab(server.lab.setup.lab.id))).toBe('OFFLINE');
    sessions.logout();
    await login('meera', GUESS);
    await login('stranger', GUESS);
    expect(await login('meera', DEMO_PASSWORD)).toBe('ok');
    // A new session manager has to accept the PIN from what the computer stored, still without a
    // connection.
    sessions = start();
    await outcomeOf(sessions.loginWithPin('meera', wrongPin));
    expect(await outcomeOf(sessions.loginWithPin('meera', pin))).toBe('ok');
    states.push(sessions.state());
    await computer.sync.runOnce();
  } finally {
    // Runs even if a step fails. Otherwise the output of later tests, and of this failure, would
    // be swallowed.
    for (const spy of [...spies, ...consoles]) spy.mockRestore();
  }

  const { db } = computer.store;
  // Asks the database for its tables, so that a table added later is searched too.
  const tables = db.prepare<[], { name: string }>("SELECT name FROM sqlite_schema WHERE type = 'table'").all();
  const records = tables.map(({ name }) => JSON.stringify(db.prepare(`SELECT * FROM "${name}"`).all()));
  // Shows that the search covers the place where password hashes are stored. Without it, reading
  // the wrong records would also pass.
  expect(records.join()).toContain('scrypt$');
  const { file = '' } = db.prepare<[], { file: string }>('PRAGMA database_list').get() ?? {};
  // Reads the database's whole folder, including any files that SQLite keeps beside it. In latin1
  // each byte becomes one character, so binary content can be searched for plain text.
  const files = [dirname(file), folder].flatMap(place =>
    readdirSync(place).map(name => readFileSync(join(place, name), 'latin1')),
  );
  expect(files.length).toBeGreaterThan(1);
  // Counts the failed calls that went through `outcomeOf`: three logins with a wrong password, two
  // refused PIN changes or unlocks with it, two uses of the wrong PIN, and picking a lab while
  // offline.
  expect(errors).toHaveLength(8);
  // An error's message and stack aren't enumerable, so hidden properties are shown as well.
  const told = [lines, errors, states].map(said => inspect(said, { depth: null, showHidden: true }));

  // Just the first successful login reached the server. The later ones were offline or used the
  // PIN.
  expect(tokens).toHaveLength(1);
  for (const secret of [pin, wrongPin, GUESS, DEMO_PASSWORD, ...tokens]) {
    // A secret counts if it stands alone. The digits 739164 within a longer number such as
    // 17391640 are chance, not a leak.
    const found = new RegExp(`(?<!\\w)${secret}(?!\\w)`);
    for (const text of [...told, ...records, ...files]) expect(found.test(text), secret).toBe(false);
  }
  // The computer's own token is stored in the database, but must not appear anywhere else.
  for (const text of [...told, ...files]) expect(text.includes(computer.enrolled.labComputerToken)).toBe(false);
});
