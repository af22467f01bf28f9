/*
 * Tests the sync transport with a fake `fetch`, so no server is needed. `answering` builds a
 * transport whose requests all get the same response and are recorded in `sent`; small factories
 * such as `json`, `status` and `picture` make those responses. The tests cover how responses
 * become values or errors, what is sent, time-outs and the stream of hints. Two of them check the
 * helpers `path` and `withAppVersion` directly.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { demoSnapshots } from '../../../dev/lab-server/src/demo/index.ts';
import { type Fetch, path, withAppVersion } from './http.ts';
import { HttpSyncTransport, type HttpSyncTransportOptions } from './http-sync-transport.ts';

const ID = '5f1c2d3e-0000-4000-8000-000000000001';

/** Creates a transport whose server always sends the same response, and records the requests. */
function answering(answer: () => Response | Promise<Response>, options: Partial<HttpSyncTransportOptions> = {}) {
  const sent: { url: string; headers: Headers }[] = [];
  // Records the request before answering, so requests that fail are counted too.
  const fetch: Fetch = async (url, init) => {
    sent.push({ url: url.href, headers: new Headers(init?.headers) });
    return answer();
  };
  const baseUrl = 'https://lab.example/ignored';
  return { transport: new HttpSyncTransport({ baseUrl, getToken: () => 'token', fetch, ...options }), sent };
}

/**
 * Returns a function because a response body can be read only once, so each request needs a new
 * `Response`.
 */
const json =
  (body: unknown, status = 200) =>
  () =>
    Response.json(body, { status });
/**
 * `Response` throws if status 204 is given a body, hence the null. The text in the other responses
 * lets a test notice if it leaks into an error message.
 */
const status = (status: number) => () => new Response(status === 204 ? null : 'not for your eyes', { status });
const picture = (size: number, type: string) => () => new Response(new Uint8Array(size), { headers: { 'content-type': type } });

/**
 * Has no `birth`, so the tests add it to get a valid patient.
 */
const patient = { id: ID, labId: ID, version: 3, name: 'Ravi', sex: 'male', phone: null, address: null };
const birth = { year: 1990, month: null, day: null };
const known = (state: object) => json({ version: 3, state, changedBy: null });
const { catalog } = demoSnapshots();
const ENDLESS = '9'.repeat(10_000);

// Each row has a description, the response, the call and the expected error code or, for errors
// without a code, the name. A 404 is an error for `fetchRecords`, as only `fetchPatient` accepts
// it as an answer. The 204 fails because `NO_CONTENT` doesn't fit the directory schema. The large
// picture has 1,048,577 bytes, one more than the limit.
test.each<[string, () => Response, (transport: HttpSyncTransport) => Promise<unknown>, string]>([
  ['a computer no longer accepted', status(401), t => t.fetchDirectory(), 'LAB_COMPUTER_BLOCKED'],
  ['a retired computer', json({ code: 'LAB_COMPUTER_RETIRED' }, 403), t => t.start(), 'LAB_COMPUTER_RETIRED'],
  ['another refusal', status(403), t => t.start(), 'SERVER_ERROR'],
  ['an outdated application', status(426), t => t.pull('0', 1), 'UpgradeRequiredError'],
  ['a malformed request', status(400), t => t.pull('0', 1), 'BadRequestError'],
  ['an upload that is too large', status(413), t => t.pushAudit([]), 'BatchTooLargeError'],
  ['an unknown route', status(404), t => t.fetchRecords({ aggregateType: 'patient', aggregateId: ID }), 'SERVER_ERROR'],
  ['a missing response body', status(204), t => t.fetchDirectory(), 'INVALID_RESPONSE'],
  ['a page of another web site', () => new Response('<html>'), t => t.start(), 'INVALID_RESPONSE'],
  ['an invalid log entry', json({ position: '1', entries: [{}] }), t => t.start(), 'INVALID_RESPONSE'],
  [
    'a log position with endless digits',
    json({ entries: [], nextAfter: ENDLESS, hasMore: false }),
    t => t.pull('0', 1),
    'INVALID_RESPONSE',
  ],
  ['a very long revision', json({ ...catalog, revision: ENDLESS }), t => t.fetchCatalog(null), 'INVALID_RESPONSE'],
  ['another patient', known({ ...patient, birth, id: ID.replace('1', '2') }), t => t.fetchPatient(ID), 'INVALID_RESPONSE'],
  [
    'a patient of a newer version',
    known({ ...patient, birth, schemaVersion: 9 }),
    t => t.fetchPatient(ID),
    'UpgradeRequiredError',
  ],
  ['an SVG picture, which may contain a script', picture(9, 'image/svg+xml'), t => t.fetchAsset(ID), 'INVALID_RESPONSE'],
  ['a picture larger than any saved', picture(1024 * 1024 + 1, 'image/png'), t => t.fetchAsset(ID), 'INVALID_RESPONSE'],
  ['an empty picture', picture(0, 'image/png'), t => t.fetchAsset(ID), 'INVALID_RESPONSE'],
])('reports %s by its kind of error, without any text from the server', async (_, answer, ask, kind) => {
  // If the call succeeds, the first handler rejects. The second handler of the same `then` doesn't
  // catch that, so the test fails instead of treating it as the expected error.
  const error: Error & { code?: string } = await ask(answering(answer).transport).then(
    () => Promise.reject(new Error('The answer was taken')),
    error => error,
  );
  expect(error.code ?? error.name).toBe(kind);
  expect(error.message).not.toContain('eyes');
});

test('accepts every response that has a meaning', async () => {
  // The 404 means that the lab has no such patient, which is an answer and not a failure.
  expect(await answering(status(404)).transport.fetchPatient(ID)).toBeNull();
  const current = { state: { ...patient, birth }, changedBy: null };
  // The unknown `nickname` is dropped, since a patient is parsed into a new state.
  expect(await answering(known({ ...patient, birth, nickname: 'R' })).transport.fetchPatient(ID)).toEqual(current);
  expect(await answering(status(204)).transport.fetchCatalog('7')).toBeNull();
  const newer = { revision: '8', ...catalog, addedLater: true };
  // Unlike a patient, a snapshot keeps unknown fields such as `addedLater`, because `asSent`
  // checks the body but returns it as received.
  expect(await answering(json(newer)).transport.fetchCatalog(null)).toEqual(newer);
  // The type is accepted in capitals and with a parameter, and comes back in its plain form.
  expect(await answering(picture(4, 'IMAGE/PNG; q=1')).transport.fetchAsset(ID)).toMatchObject({ contentType: 'image/png' });
});

// 86,400,000 ms are 24 hours: a server date one day back means that this computer is 24 hours
// ahead. An unreadable or absent date gives null.
test.each([
  [new Date(Date.now() - 86_400_000).toUTCString(), 24],
  ['yesterday', null],
  [null, null],
])('finds out from the response’s date, %s, how many hours this computer’s clock is ahead', async (date, hours) => {
  // The status 503 shows that the clock is compared even when the request fails, as `#send` reads
  // the date before it looks at the status.
  const { transport } = answering(() => new Response(null, { status: 503, ...(date && { headers: { date } }) }));
  await transport.fetchDirectory().catch(() => {});
  const aheadMs = transport.clockAheadMs();
  // Rounding to hours hides the running time of the test and the milliseconds that `toUTCString`
  // drops. A null passes through `&&` unchanged.
  expect(aheadMs && Math.round(aheadMs / 3_600_000)).toBe(hours);
});

test('a very long staff name is cut off, and the staff list is still accepted', async () => {
  const colleague = { id: ID, name: 'Ravi', deactivatedAt: null, permissions: [] };
  // The name has 10,001 characters. The result below keeps 9,999 of them and adds an ellipsis,
  // which makes 10,000.
  const endless = { ...colleague, name: `${ENDLESS}9` };
  const settings = { offlineDays: 7, lockMinutes: 5 };
  const { transport } = answering(json({ version: '1', staff: [endless, colleague], settings }));
  expect((await transport.fetchDirectory()).staff).toEqual([{ ...colleague, name: `${ENDLESS.slice(1)}…` }, colleague]);
});

test('a very long reason for a refusal is cut off, and the rest of the response is still accepted', async () => {
  const refused = { status: 'refused', id: ID, reason: ENDLESS };
  const { transport } = answering(json({ results: [refused, { status: 'applied', id: ID }] }));
  const { results } = await transport.push({ protocolVersion: 3, units: [] });
  // The reason is cut to its first 1000 characters, without an ellipsis.
  expect(results).toEqual([
    { ...refused, reason: ENDLESS.slice(0, 1000) },
    { status: 'applied', id: ID },
  ]);
});

test('sends the stored revision and this computer’s token', async () => {
  const { transport, sent } = answering(status(204));
  await transport.fetchCatalog(null);
  // An empty string and 0 are stored revisions too. Only null means that nothing is stored, so a
  // check for falsy values would wrongly leave out `known`.
  await transport.fetchCatalog('');
  await transport.fetchInvoicingSetup(0);
  expect(sent.map(({ url }) => url)).toEqual([
    'https://lab.example/sync/catalog',
    'https://lab.example/sync/catalog?known=',
    'https://lab.example/sync/invoicing?known=0',
  ]);
  expect(sent[0]?.headers.get('authorization')).toBe('Bearer token');
});

test('a computer without an identity sends no request, and a slow request times out', async () => {
  const noIdentity = new Error('no identity');
  const getToken = () => Promise.reject(noIdentity);
  const { transport, sent } = answering(status(204), { getToken });
  // `toBe` demands the very same error object: `#prepare` runs outside the `try` of `#exchange`,
  // so a failure to find the token isn't turned into `OFFLINE`.
  await expect(transport.start()).rejects.toBe(noIdentity);
  // This token never arrives. The call still ends after 5 ms, because the time-out also covers the
  // wait for the token.
  const forever = () => new Promise<never>(() => {});
  const slow = answering(status(204), { getToken: forever, requestTimeoutMs: 5 });
  await expect(slow.transport.start()).rejects.toMatchObject({ code: 'TIMEOUT' });
  expect([...sent, ...slow.sent]).toEqual([]);
  const unreachable = answering(() => Promise.reject(new TypeError('fetch failed')));
  await expect(unreachable.transport.start()).rejects.toMatchObject({ code: 'OFFLINE' });
});

test('each part of a route stays one segment of the path', () => {
  // The slash, the space and the question mark are escaped, and `é` becomes its two UTF-8 bytes.
  expect(path('invoicing', 'setup', 'a/b ?é')).toBe('/invoicing/setup/a%2Fb%20%3F%C3%A9');
  // A URL parser would resolve `.` and `..` and so change the route, and an empty part would leave
  // an empty segment.
  for (const part of ['', '.', '..']) expect(() => path('invoicing', part)).toThrow('INVALID_REQUEST');
});

test('every request has the application’s version, and keeps its other headers', async () => {
  const send = vi.fn<Fetch>(async () => new Response());
  // The caller's own version, `9`, must be overwritten, while `accept` stays.
  await withAppVersion(send, '1.2.3')(new URL('https://lab.example'), { headers: { 'orvane-app-version': '9', accept: 'a' } });
  const headers = new Headers(send.mock.calls[0]?.[1]?.headers);
  // `Headers` lists its entries sorted by name, so the order is fixed, and the full list shows
  // that nothing else was added.
  expect([...headers]).toEqual([
    ['accept', 'a'],
    ['orvane-app-version', '1.2.3'],
  ]);
});

test('the stream of hints reconnects until it is stopped, and each reconnection counts as a hint', async () => {
  // Each response holds one heartbeat and one change and then ends, which forces a reconnection
  // after a few milliseconds.
  const stream = ['event: heartbeat\n\n', 'event: change\n\n'];
  const { transport, sent } = answering(() => new Response(stream.join('')), { streamBackoff: { firstMs: 1, maxMs: 4 } });
  const onHint = vi.fn();
  const end = transport.subscribe(onHint);
  await vi.waitFor(() => expect(sent.length).toBeGreaterThan(3), 20_000);
  end();
  // Lets a connection that was under way when the stream was stopped settle before the count is
  // taken.
  await wait(10);
  const connections = sent.length;
  // One hint for each event except heartbeats, and one for each connection after the first.
  expect(onHint.mock.calls.length).toBeGreaterThanOrEqual(2 * connections - 2);
  // Four connections give at most 4 changes and 3 reconnections, so 7 hints. The lower limit of 6
  // allows for one hint lost by stopping.
  expect(onHint.mock.calls.length).toBeLessThanOrEqual(2 * connections - 1);
  // Longer than the greatest pause of 4 ms, so a stream that was still reconnecting would show up
  // as a further request.
  await wait(20);
  expect(sent).toHaveLength(connections);
});
