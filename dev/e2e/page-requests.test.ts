/*
 * Opens the main window in a real browser with a small handler in place of the back end: it
 * answers from a table, or returns the payload for a channel that has no entry. The tests run
 * expressions inside the page and check what arrives there, from plain texts to messages that are
 * too long or malformed.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Browser, startBrowser } from '../../src/shell/browser.ts';
import { openMainWindow } from '../../src/shell/main-window.ts';
import { newUserData } from './application.ts';

// The window alone, with answers of our own. Its page gets the raw way to the back end beside the bridge.
const ANSWERS: Record<string, unknown> = {
  short: 'नमस्ते',
  long: 'नमस्ते 🧪 "Asha" \u2028'.repeat(10_000),
  endless: 1n, // no more than a text past the greatest length can this be written down
};
const dist = join(import.meta.dirname, '../../dist');
let browser: Browser;

beforeAll(async () => {
  browser = await startBrowser({ profileFolder: newUserData(), width: 800, height: 600, devTools: false });
  // The added lines make both functions global, so that expressions run by `inPage` can reach
  // them.
  const bridgeScript = `${readFileSync(join(dist, 'bridge.js'), 'utf8')}\nglobalThis.request = request; globalThis.send = send;`;
  const window = await openMainWindow(
    browser,
    { pageFolder: join(dist, 'window'), bridgeScript },
    async ({ channel, payload }) => ANSWERS[String(channel)] ?? payload,
  );
  await new Promise<void>(resolve => window.onLoaded(resolve));
});
afterAll(() => browser.session.post('Browser.close'));

async function inPage(expression: string): Promise<unknown> {
  const { result } = await browser.page.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
  return result.value;
}

it.each(['short', 'long'])('gives a %s answer to the page as it is', async channel => {
  expect(await inPage(`request('${channel}')`)).toBe(ANSWERS[channel]);
});

it('fails with a code when an answer or a request can not be sent', async () => {
  // Turns the rejection into its message, a plain value that can be returned from the page.
  const codeOf = (call: string) => inPage(`${call}.catch(error => error.message)`);
  expect(await codeOf("request('endless')")).toBe('INTERNAL');
  expect(await codeOf("request('echo', 'x'.repeat(2e7))")).toBe('INVALID_REQUEST');
});

it('goes on after messages that no request of ours would be', async () => {
  // The last message has 1 + 3 × 7,000,000 characters and an array that is never closed.
  await inPage(`{
    for (const message of ['x', 'null', '{"channel":"short"}', '[' + '[],'.repeat(7e6)]) send(message);
  }`);
  expect(await inPage("request('echo', ['still here'])")).toEqual(['still here']);
});
