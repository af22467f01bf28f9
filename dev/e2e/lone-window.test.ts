/*
 * Starts a real browser with the built page and evaluates expressions in it, which call the bridge
 * as the page's own scripts would. Each request travels from the page to the handler given to
 * openMainWindow, which looks up its channel in a table or else sends the payload back. All tests
 * share one browser, so each also shows that the earlier ones did it no harm. The last test closes
 * the browser to read its network log, and must stay last.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Browser, findBrowser, startBrowser } from '../../src/shell/browser.ts';
import { openMainWindow } from '../../src/shell/main-window.ts';
import { newUserData } from './application.ts';

// Tests the window alone, as an installed copy opens it. The test answers its requests itself, and gives the page direct access
// to the back end.
const ANSWERS: Record<string, unknown> = {
  short: 'नमस्ते',
  long: 'नमस्ते 🧪 "Asha" \u2028'.repeat(10_000),
  endless: 1n, // a bigint can't be written as JSON, and neither can a text above the maximum length
};
const dist = join(import.meta.dirname, '../../dist');
const folder = newUserData();
const networkLog = join(folder, 'network.json');
let browser: Browser;

beforeAll(async () => {
  // The program to start is a small script that passes on every argument and adds the flag for the
  // network log. Through exec the browser takes the place of the shell, so the started process is
  // the browser itself.
  const program = join(folder, 'browser');
  const flags = `--log-net-log='${networkLog}'`;
  writeFileSync(program, `#!/bin/sh\nexec '${findBrowser(process.env.ORVANE_BROWSER)}' "$@" ${flags}\n`, { mode: 0o755 });
  browser = await startBrowser({ program, profileFolder: join(folder, 'window'), width: 800, height: 600, devTools: false });
  // The two functions are put on globalThis, where the expressions of inPage can find them.
  const bridgeScript = `${readFileSync(join(dist, 'bridge.js'), 'utf8')}\nglobalThis.request = request; globalThis.send = send;`;
  // A channel without an entry, such as "echo", gets its own payload back.
  const window = await openMainWindow(
    browser,
    { pageFolder: join(dist, 'window'), bridgeScript },
    async ({ channel, payload }) => ANSWERS[String(channel)] ?? payload,
  );
  await new Promise<void>(resolve => window.onLoaded(resolve));
});
afterAll(() => browser.session.post('Browser.close'));

/**
 * A promise is awaited inside the page, and its result comes back as a plain value.
 */
async function inPage(expression: string): Promise<unknown> {
  const { result } = await browser.page.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
  return result.value;
}

it.each(['short', 'long'])('returns a %s response to the page unchanged', async channel => {
  expect(await inPage(`request('${channel}')`)).toBe(ANSWERS[channel]);
});

it('fails with an error code if a response or a request cannot be sent', async () => {
  const codeOf = (call: string) => inPage(`${call}.catch(error => error.message)`);
  expect(await codeOf("request('endless')")).toBe('INTERNAL');
  // The text has 20 million characters, too many for a request. The call fails with a code instead
  // of waiting for an answer.
  expect(await codeOf("request('echo', 'x'.repeat(2e7))")).toBe('INVALID_REQUEST');
});

it('continues to work after invalid messages', async () => {
  // These go through send, past the checks of request: no JSON, a bare null, an object with little
  // in it, and 21 million characters of JSON that never closes.
  await inPage(`{
    for (const message of ['x', 'null', '{"channel":"short"}', '[' + '[],'.repeat(7e6)]) send(message);
  }`);
  expect(await inPage("request('echo', ['still here'])")).toEqual(['still here']);
});

it('closes the developer tools', async () => {
  await browser.session.send('Target.openDevTools', { targetId: browser.pageId });
  const urls = async () => (await browser.session.send('Target.getTargets')).targetInfos.map(({ url }) => url);
  await expect.poll(urls).toEqual(['https://orvane.invalid/']);
});

it('sends no network request for a host name that the page uses', async () => {
  // Setting the local description makes the browser look for the relay's host, and the data
  // channel gives it a reason to. The promise resolves once that attempt has failed.
  await inPage(`new Promise(async resolve => {
    const urls = 'turn:asha-verma-hiv.example?transport=tcp';
    const caller = new RTCPeerConnection({ iceServers: [{ urls, username: 'a', credential: 'b' }] });
    caller.onicecandidateerror = resolve;
    caller.createDataChannel('');
    await caller.setLocalDescription(await caller.createOffer());
  })`);
  browser.session.post('Browser.close'); // closing the browser completes the log
  await browser.ended;
  const log = readFileSync(networkLog, 'utf8');
  // The page's own host must be in the log, which proves that the log was written. Only then does
  // the absence of the other name mean something.
  expect(['orvane.invalid', 'asha-verma-hiv'].map(name => log.includes(name))).toEqual([true, false]);
});
