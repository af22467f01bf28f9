/*
 * Runs the lab's HTTP functions and the clients that use them against local servers that redirect,
 * stall, break off or send too much. `serving` starts such a server and registers its cleanup.
 * Several handlers read a variable of their test, so one server can change its behaviour between
 * requests. The tests then check which error reaches the caller, or that the response arrives
 * whole. The schema parser and the timeouts are tested without a server, the timeouts on a fake
 * clock.
 */
import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { stat } from 'node:fs/promises';
import { createServer, type RequestListener } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';
import { Worker } from 'node:worker_threads';
import { gzipSync } from 'node:zlib';
import { BatchTooLargeError } from '@orvane/application';
import { type ChangeUnit, pullResponseSchema } from '@orvane/contracts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fetchWithLimits, type LabRequestInit, parseWithSchema, SilenceTimeOut } from './http.ts';
import { HttpAdminServer } from './http-admin-server.ts';
import { HttpSyncTransport } from './http-sync-transport.ts';
import { fetchFromLabServer, get, put } from './requests.ts';

/** Starts a server that responds with the given function, and returns its address. */
async function serving(answer: RequestListener): Promise<URL> {
  // Port 0 lets the system pick a free port, so the address can be read only after the `listening`
  // event.
  const server = createServer(answer).listen(0, '127.0.0.1');
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });
  await new Promise(started => server.once('listening', started));
  return new URL(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
}

const clientOf = (url: URL, requestTimeoutMs: number) =>
  new HttpSyncTransport({ baseUrl: url.href, getToken: () => 'token', requestTimeoutMs });

test('requests don’t follow redirects', async () => {
  const seen: (string | undefined)[] = [];
  const url = await serving((request, response) => {
    seen.push(request.url);
    // Status 307 would repeat the push with its body at the new address. That address is on the
    // same server, so a followed redirect would add a second entry to `seen`.
    response.writeHead(307, { location: '/elsewhere' }).end();
  });
  await expect(clientOf(url, 20_000).push({ protocolVersion: 3, units: [] })).rejects.toMatchObject({ code: 'OFFLINE' });
  expect(seen).toEqual(['/sync/push']);
});

test('a web page, such as a guest network’s login, is no valid response, but empty responses and refusals are', async () => {
  let status = 200;
  const url = await serving((_, response) => {
    // The capitals and the charset check that `contentTypeOf` cuts the header at the semicolon and
    // ignores case. A 204 response can't have a body.
    response.writeHead(status, { 'content-type': 'Text/HTML; charset=utf-8' }).end(status === 204 ? '' : '<form>');
  });
  const admin = new HttpAdminServer({ baseUrl: url.href, fetch: fetchWithLimits, getLabComputerToken: () => 'token' });
  const deactivate = () => admin.deactivateStaff('session', 'person', 'Left');
  await expect(deactivate()).rejects.toMatchObject({ code: 'OFFLINE' });
  await expect(clientOf(url, 20_000).fetchDirectory()).rejects.toMatchObject({ code: 'OFFLINE', brokeOff: false });
  status = 204;
  expect(await deactivate()).toBeUndefined();
  status = 413; // sent by a proxy; the next push must be smaller
  // The 413 comes with a web page too, but `fetchWithLimits` checks the type of successful
  // responses only, so the status gets through to the transport.
  await expect(clientOf(url, 20_000).push({ protocolVersion: 3, units: [] })).rejects.toThrow(BatchTooLargeError);
});

test('a response is read up to its size limit, counted unpacked, and breaks off beyond it', async () => {
  const packed = gzipSync(Buffer.alloc(1_000_000, ' '));
  const url = await serving((_, response) => response.writeHead(200, { 'content-encoding': 'gzip' }).end(packed));
  expect(await (await fetchWithLimits(url, { mostBytes: 1_000_000 })).text()).toHaveLength(1_000_000);
  // One byte less than the text is too little, while the exact size passed above. The packed text
  // is far smaller than both limits, so this fails only if unpacked bytes are counted. The error
  // comes while the body is read, after `fetchWithLimits` has resolved.
  await expect((await fetchWithLimits(url, { mostBytes: 999_999 })).text()).rejects.toThrow();
});

/** Starts a server that sends the text compressed, and closes the connection before the client has read and unpacked all of it. */
function servingWithEarlyClose(text: string): Promise<URL> {
  const packed = gzipSync(text);
  const headers = { connection: 'close', 'content-encoding': 'gzip', 'content-length': packed.length };
  return serving((_, response) => response.writeHead(200, headers).end(packed));
}

test('the server may close the connection before a response is completely read and unpacked', async () => {
  // Random data stays about 3 MB when packed, so the client still has much to read and unpack when
  // the server has finished.
  const text = randomBytes(3_000_000).toString('base64');
  const url = await servingWithEarlyClose(text);
  // A client that can't handle the early close throws an uncaught exception, which fails the test run.
  expect(await (await fetchWithLimits(url)).text()).toBe(text);
});

test('a request doesn’t use a connection that the server closed while the application was busy', async () => {
  // The server runs in its own thread, because this one is kept busy.
  const server = new Worker(
    `const server = require('node:http').createServer(({ socket }, response) => {
      response.end('reached');
      setTimeout(() => socket.destroy(), 50);
    });
    server.listen(0, '127.0.0.1', () => require('node:worker_threads').parentPort.postMessage(server.address().port));`,
    { eval: true },
  );
  onTestFinished(() => void server.terminate());
  const [port] = await once(server, 'message');
  const read = async () => (await fetchWithLimits(new URL(`http://127.0.0.1:${port}`))).text();
  // The first read leaves an open connection behind for reuse. The server destroys it after 50 ms,
  // while the loop below blocks this thread for 150 ms. So the close is still unnoticed when the
  // second read begins, and the turn that `fetchWithLimits` waits before sending lets Node see it.
  await read();
  await stat('.'); // The next lines then run while Node handles input, like the window's requests.
  const end = performance.now() + 150;
  while (performance.now() < end);
  expect(await read()).toBe('reached');
});

test.each([{ NODE_USE_ENV_PROXY: '1' }, { NODE_OPTIONS: '--use-env-proxy' }])(
  'with %o, requests go through the network’s proxy, and the server may close the connection early',
  async setting => {
    const url = await servingWithEarlyClose(randomBytes(3_000_000).toString('base64'));
    const asked: (string | undefined)[] = [];
    const proxy = createServer().listen(0, '127.0.0.1');
    onTestFinished(() => void proxy.close());
    // This proxy forwards every request to the test's server, whatever address was requested.
    proxy.on('connect', (request, socket) => {
      asked.push(request.url);
      socket.write('HTTP/1.1 200 OK\r\n\r\n');
      socket.pipe(connect(Number(url.port), url.hostname)).pipe(socket);
    });
    await once(proxy, 'listening');
    const HTTP_PROXY = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`;
    // Names under `.invalid` never resolve, so the first request can succeed only through the
    // proxy. The module needs its full URL, because a script given with `-e` resolves relative
    // paths from the working directory.
    const script = `import { fetchWithLimits } from ${JSON.stringify(new URL('http.ts', import.meta.url))};
      for (const url of ['http://lab.invalid', '${url}']) console.log((await (await fetchWithLimits(new URL(url))).text()).length);`;
    // Node reads these variables only when it starts.
    const env = {
      ...process.env,
      ...setting,
      HTTP_PROXY,
      http_proxy: HTTP_PROXY,
      NO_PROXY: url.hostname,
      no_proxy: url.hostname,
    };
    // Both spellings of the proxy variables are set, so that one inherited from `process.env`
    // can't win. `NO_PROXY` excludes the test's server, so the second request goes there directly.
    const { stdout } = await promisify(execFile)(process.execPath, ['--input-type=module', '-e', script], { env });
    expect(stdout).toBe('4000000\n4000000\n');
    expect(asked).toEqual(['lab.invalid:80']);
  },
);

test.each([
  ['objects, which take up to forty times the memory of their text', '{"34":0}\n', 1_000_000],
  ['values, even in few objects', '0,', 4_000_000],
])('a response breaks off if it has too many %s', async (_, text, most) => {
  const piece = Buffer.from(text.repeat(100_000));
  // Both counts start just past their limits: 1,100,000 objects where 1,048,576 are allowed, and
  // 4,100,000 commas where 4,000,000 values are allowed. At 9 and 2 bytes apiece, the texts stay
  // far below 128 MB, so the size limit isn't what stops them.
  let count = most + 100_000;
  let status = 200;
  const url = await serving(async (_, response) => {
    response.writeHead(status, { 'content-encoding': 'gzip' });
    response.end(gzipSync(Buffer.concat(Array.from({ length: count / 100_000 }, () => piece))));
  });
  const read = async (limits?: LabRequestInit) => (await (await fetchWithLimits(url, limits)).arrayBuffer()).byteLength;
  await expect(read()).rejects.toThrow();
  status = 403; // a refusal always has the normal limit, even if the request allows more
  // For a successful response, this `mostBytes` would switch off the counting. For the 403,
  // `Math.min` brings the limit back to the default, so the counting stays on.
  await expect(read({ mostBytes: Number.POSITIVE_INFINITY })).rejects.toThrow();
  count = most;
  expect(await read()).toBe(most * text.length);
});

test('texts may contain any number of commas and brackets', async () => {
  // `JSON.stringify` escapes the quotes, so this is one string of 16,800,002 characters. If an
  // escaped quote ended the string, enough commas and brackets would count to break off the
  // response.
  const text = JSON.stringify('"[,'.repeat(4_200_000));
  const url = await serving((_, response) => response.end(text));
  expect(await (await fetchWithLimits(url)).text()).toHaveLength(text.length);
});

test('a response with two million invalid items is refused at the first one', { timeout: 10_000 }, () => {
  // Each empty object is a fault of its own. `parseWithSchema` validates first and returns, so
  // `parse` never collects two million faults.
  const entries = Array.from({ length: 2_000_000 }, () => ({}));
  expect(parseWithSchema(pullResponseSchema, { entries, nextAfter: '1', hasMore: false })).toBeUndefined();
});

/** Three requests whose responses are read in different ways. */
const asked = (client: HttpSyncTransport) => [client.start(), client.pull('0', 1), client.fetchAsset('picture')];

/**
 * The expectations are attached to all requests at once, so an early failure isn't an unhandled
 * rejection while another request is still running.
 */
const allFail = (requests: Promise<unknown>[], how: object) =>
  Promise.all(requests.map(request => expect(request).rejects.toMatchObject(how)));

test('a response may take long as long as data keeps arriving', async () => {
  let pieces = 24;
  const url = await serving(async (_, response) => {
    response.setHeader('content-type', 'image/png');
    response.write('{"entries":[],');
    // 24 pieces at 100 ms take 2.4 seconds, longer than the timeout of 2 seconds, but no gap comes
    // near it. With `pieces` at 0, the response begins and then stays silent.
    for (let piece = 0; piece < pieces; piece++) {
      await wait(100);
      response.write(' ');
    }
    if (pieces > 0) response.end('"position":"7","nextAfter":"7","hasMore":false}');
  });
  const saved = fetchFromLabServer({ baseUrl: url.href, fetch: fetchWithLimits, timeoutMs: 2000 }, get('/saved')).then(answer =>
    answer.json(),
  );
  const answers = await Promise.all([...asked(clientOf(url, 2000)), saved]);
  expect(answers).toMatchObject([{ position: '7' }, { nextAfter: '7' }, {}, { position: '7' }]);
  pieces = 0;
  await allFail(asked(clientOf(url, 1000)), { code: 'TIMEOUT' });
});

test('a request ends after 30 seconds of silence, or after ten minutes in total', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const started = performance.now();
  const endOf = ({ signal }: SilenceTimeOut) => {
    const at = Promise.withResolvers<number>();
    signal.addEventListener('abort', () => at.resolve(Math.round((performance.now() - started) / 1000)));
    return at.promise;
  };
  const steady = new SilenceTimeOut(30_000, 0);
  const ends = Promise.all([endOf(new SilenceTimeOut(30_000, 0)), endOf(steady)]);
  // The clock advances 800 seconds in steps of 20. The first timeout hears nothing and fires at
  // 30. `steady` is restarted at each step, but at 580 only 20 seconds are left of its total time,
  // so `#endAfter` picks 20 instead of 30, and it fires at 600.
  for (let piece = 0; piece < 40; piece++) {
    vi.advanceTimersByTime(20_000);
    steady.heard();
  }
  return expect(ends).resolves.toEqual([30, 600]);
});

test('a request that can’t be split gets enough time for a slow line', async () => {
  const url = await serving((request, response) => {
    request.resume().once('end', () => setTimeout(() => response.end('{"results":[]}'), 1000));
  });
  const revisions = { catalog: null, invoicing: null, reportSetup: null, directory: null };
  // At eight characters per millisecond, the 80,000 characters are worth about ten extra seconds.
  // The server answers after one second, so with just the 300 ms of allowed silence both requests
  // would fail.
  const unit = { id: 'u'.repeat(80_000), revisions, entries: [] };
  const push = (...units: ChangeUnit[]) => clientOf(url, 300).push({ protocolVersion: 3, units });
  const save = fetchFromLabServer({ baseUrl: url.href, fetch: fetchWithLimits, timeoutMs: 300 }, put('/saved', unit));
  expect(await Promise.all([push(unit), save])).toMatchObject([{ results: [] }, { ok: true }]);
  // Two units can be sent in separate pushes, so this push gets no extra time.
  await expect(push(unit, unit)).rejects.toMatchObject({ code: 'TIMEOUT' });
});

test('a broken connection is told apart from a server that can’t be reached', async () => {
  let answer: RequestListener = request => request.destroy();
  const url = await serving((...exchange) => answer(...exchange));
  const push = (to: URL) => clientOf(to, 20_000).push({ protocolVersion: 3, units: [] });
  await expect(push(url)).rejects.toMatchObject({ code: 'OFFLINE', brokeOff: true });
  answer = request => request.socket.resetAndDestroy();
  await expect(push(url)).rejects.toMatchObject({ code: 'OFFLINE', brokeOff: true });
  answer = (_, response) => {
    response.writeHead(200, { 'content-type': 'image/png', 'content-length': 100 });
    // The connection is destroyed only after the start of the body was written, so the client has
    // 12 of the promised 100 bytes.
    response.write('{"entries":[', () => response.destroy());
  };
  await allFail(asked(clientOf(url, 20_000)), { code: 'OFFLINE', brokeOff: true });
  const nobody = new URL('http://127.0.0.1:2');
  await expect(push(nobody)).rejects.toMatchObject({ code: 'OFFLINE', brokeOff: false });
});
