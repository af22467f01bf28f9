/*
 * Runs the gateway against a scripted HTTP server and checks which error each kind of refusal or
 * broken response becomes, and exactly what each request sends. All tests share one server and one
 * gateway: a test sets `server.answer`, makes its calls and then compares the results or the
 * requests recorded in `server.seen`. The record is emptied before each test, but the answer isn't
 * reset, so a test must set its own before it calls.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { HttpAuthGateway } from './http-auth-gateway.ts';
import { type ScriptedServer, saying, startScriptedServer } from './test/scripted-server.ts';

const ID = '5f1c2d3e-0000-4000-8000-000000000001';
/**
 * There is no `companyAdmin` here: the login test expects it to be filled in as false.
 */
const PROFILE = {
  staffId: ID,
  labId: ID,
  name: 'Asha',
  permissions: [],
  labs: [],
  actingLabId: ID,
  offlineDays: 7,
  lockMinutes: 5,
  serverTime: '2026-11-08T09:00:00Z',
};

let server: ScriptedServer;
let gateway: HttpAuthGateway;
beforeAll(async () => {
  server = await startScriptedServer();
  gateway = new HttpAuthGateway(server.options);
});
beforeEach(() => {
  // Empties the array in place, so that tests can count requests from zero.
  server.seen.length = 0;
});
afterAll(() => server.close());

/**
 * These three calls cover the three ways a refusal is read. A login sends no user token, so a
 * plain 401 means a wrong name or password.
 */
const login = () => gateway.login({ username: 'asha', password: 'secret' });
const changePassword = () => gateway.changePassword('change', 'old', 'new');
/**
 * Goes through `#sendInSession`, where 403, 426 and 5xx mostly become a `DomainError` instead of
 * `OFFLINE`.
 */
const session = () => gateway.pickLab('session', ID);
/**
 * Turns a call into a short string that a table can hold: `ok`, the bare code of an `AccessError`,
 * or name and code for other errors, such as `DomainError FORBIDDEN`.
 */
const outcomeOf = (call: Promise<unknown>) =>
  call.then(
    () => 'ok',
    ({ name, code, message }) => {
      expect(message).toBe(code);
      return name === 'AccessError' ? code : `${name} ${code}`;
    },
  );

describe('a refusal', () => {
  // The columns are status, server code, then the outcomes of login, password change and session
  // call. With 503 and `BUSY`, the first two pass the code on, because known codes are looked up
  // before the status. In a session the status is checked first, which gives `SERVER_ERROR`.
  test.each([
    [401, undefined, 'INVALID_LOGIN', 'NEEDS_ONLINE_LOGIN', 'NEEDS_ONLINE_LOGIN'],
    [401, 'TOO_MANY_ATTEMPTS', 'TOO_MANY_ATTEMPTS', 'TOO_MANY_ATTEMPTS', 'TOO_MANY_ATTEMPTS'],
    [401, 'INVALID_LOGIN', 'INVALID_LOGIN', 'INVALID_LOGIN', 'INVALID_LOGIN'],
    [403, undefined, 'OFFLINE', 'OFFLINE', 'DomainError FORBIDDEN'],
    [403, 'NO_LAB_ACCESS', 'NO_LAB_ACCESS', 'NO_LAB_ACCESS', 'NO_LAB_ACCESS'],
    [403, 'BUSY', 'BUSY', 'BUSY', 'DomainError FORBIDDEN'],
    [400, 'OTHER', 'INVALID_REQUEST', 'INVALID_REQUEST', 'INVALID_REQUEST'],
    [404, undefined, 'OFFLINE', 'OFFLINE', 'OFFLINE'],
    [409, 'PASSWORD_UNCHANGED', 'PASSWORD_UNCHANGED', 'PASSWORD_UNCHANGED', 'PASSWORD_UNCHANGED'],
    [426, undefined, 'OFFLINE', 'OFFLINE', 'DomainError UPGRADE_REQUIRED'],
    [429, undefined, 'TOO_MANY_ATTEMPTS', 'TOO_MANY_ATTEMPTS', 'TOO_MANY_ATTEMPTS'],
    [503, undefined, 'OFFLINE', 'OFFLINE', 'DomainError SERVER_ERROR'],
    [503, 'BUSY', 'BUSY', 'BUSY', 'DomainError SERVER_ERROR'],
  ])(
    '%i with code %s becomes %s at a login, %s at a password change and %s when logged in',
    async (status, code, ...outcomes) => {
      server.answer = saying(status, code && { code });
      // `Promise.all` keeps the order of the calls, so the results line up with the three outcome
      // columns.
      expect(await Promise.all([login(), changePassword(), session()].map(outcomeOf))).toEqual(outcomes);
    },
  );

  test('without a response, by a redirect or on a computer that isn’t activated counts as a lost connection', async () => {
    server.answer = response => response.destroy();
    expect(await outcomeOf(login())).toBe('OFFLINE');
    // A 307 would make a client repeat the POST, password included, at the new address.
    server.answer = response => response.writeHead(307, { location: '/elsewhere' }).end();
    expect(await outcomeOf(login())).toBe('OFFLINE');
    server.answer = () => {};
    // The server never replies here, so only the time-out ends the call. A short one keeps the
    // test fast.
    const hasty = new HttpAuthGateway({ ...server.options, timeoutMs: 200 });
    expect(await outcomeOf(hasty.pickLab('session', ID))).toBe('OFFLINE');
    // One request each for the broken connection, the redirect and the time-out. A followed
    // redirect would have reached this server as a fourth.
    expect(server.seen).toHaveLength(3);

    const getLabComputerToken = () => {
      throw new Error('no identity');
    };
    // The token is needed before sending, so the count stays at 3.
    expect(await outcomeOf(new HttpAuthGateway({ ...server.options, getLabComputerToken }).logout('session'))).toBe('OFFLINE');
    expect(server.seen).toHaveLength(3);
  });
});

test('only a request that can not have reached the server is marked as unsent', async () => {
  const isUnsent = (options: Partial<typeof server.options>) =>
    new HttpAuthGateway({ ...server.options, ...options }).pickLab('session', ID).catch(error => error.isUnsent);
  // The server had the request before the connection broke, so it may have acted on it. The same
  // holds for the time-out below.
  server.answer = response => response.destroy();
  expect(await isUnsent({})).toBe(false);
  server.answer = () => {};
  expect(await isUnsent({ timeoutMs: 200 })).toBe(false);

  const closed = await startScriptedServer();
  closed.close();
  // Nothing listens on the closed server's port any more, so connecting fails. Names under
  // `.invalid` never resolve, so that case fails even earlier.
  const { port } = new URL(closed.options.baseUrl);
  // "localhost" may have several addresses.
  for (const host of ['127.0.0.1', 'localhost', 'lab.invalid'])
    expect(await isUnsent({ baseUrl: `http://${host}:${port}` })).toBe(true);
});

// The schema check in `read` and the check for an empty token in `login` both end in `OFFLINE`.
test.each([
  ['is not JSON', undefined],
  ['has no token', { status: 'ok', profile: PROFILE }],
  ['has an empty token', { status: 'ok', token: '', profile: PROFILE }],
  ['lacks the profile', { status: 'ok', token: 'session' }],
])('a login whose response %s counts as a lost connection', async (_, body) => {
  server.answer = saying(200, body);
  expect(await outcomeOf(login())).toBe('OFFLINE');
});

test('each request has the tokens and the body that it needs, and nothing else', async () => {
  server.answer = saying(200, { status: 'ok', token: 'session', profile: PROFILE });
  // The login must drop `totp`: the body expected below has only the name and the password.
  const typed = { username: 'asha', password: 'secret', totp: '123456' };
  expect(await gateway.login(typed)).toEqual({ status: 'ok', token: 'session', profile: { ...PROFILE, companyAdmin: false } });
  server.answer = saying(204);
  await gateway.logout('session');
  server.answer = saying(200, { status: 'nothing-logged' });
  expect(await gateway.resolveConflict('session', 'a/b', { resolution: 'kept-current' })).toBe('nothing-logged');
  server.answer = saying(200, { entries: [], nextCursor: null });
  await gateway.listAudit('session', { limit: 50 });
  await gateway.listAudit('session', {});

  const computer = { 'x-lab-computer-token': 'computer token', 'orvane-app-version': '4.5.6' };
  const person = { ...computer, authorization: 'Bearer session' };
  // `toMatchObject` tolerates the extra headers that an HTTP client adds, but each body given here
  // must match to the letter.
  expect(server.seen).toMatchObject([
    { method: 'POST', url: '/auth/login', headers: computer, body: '{"username":"asha","password":"secret"}' },
    { method: 'POST', url: '/auth/logout', headers: person, body: '' },
    { method: 'POST', url: '/sync/conflicts/a%2Fb/resolve', headers: person, body: '{"resolution":"kept-current"}' },
    { method: 'GET', url: '/audit-log?limit=50', headers: person, body: '' },
    { method: 'GET', url: '/audit-log', headers: person },
  ]);
  // Only requests with a body state a content type.
  expect(server.seen.map(({ headers }) => headers['content-type'])).toEqual([
    'application/json',
    undefined,
    'application/json',
    undefined,
    undefined,
  ]);
  // Needs its own check, because `toMatchObject` doesn't notice an additional header.
  expect(server.seen[0]?.headers).not.toHaveProperty('authorization');
});
