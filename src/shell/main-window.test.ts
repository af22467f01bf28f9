/*
 * Opens the window over a fake browser made of two in-memory streams, then reports browser events
 * to it one by one. Messages in both directions are JSON texts that end with a null byte. The fake
 * answers each command with an empty result and records the addresses that the window is told to
 * open.
 */
import { PassThrough } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { Connection, Session } from './connection.ts';
import { openMainWindow } from './main-window.ts';
import { PAGE_URL } from './page-files.ts';
import { Printing } from './printing.ts';

it('notices that the application’s page has loaded, and leaves blank pages, even if the browser doesn’t report the first navigation', async () => {
  const [toBrowser, fromBrowser] = [new PassThrough({ encoding: 'utf8' }), new PassThrough()];
  const send = (message: object) => fromBrowser.write(`${JSON.stringify(message)}\0`);
  const opened: string[] = [];
  toBrowser.on('data', (text: string) => {
    for (const command of text.split('\0').filter(Boolean)) {
      const { id, method, params } = JSON.parse(command);
      if (method === 'Page.navigate') opened.push(params.url);
      send({ id, result: {} });
    }
  });
  async function report(method: string, params = {}) {
    send({ method, params });
    // Lets the stream deliver the message and its listeners run before the test continues.
    await nextTurn();
  }
  const connection = new Connection(toBrowser, fromBrowser);
  const session = new Session(connection);
  const window = await openMainWindow(
    {
      connection,
      session,
      page: session,
      pageId: 'window',
      printing: new Printing(session, connection, () => {}),
      close: () => {},
      ended: new Promise(() => {}),
    },
    { pageFolder: import.meta.dirname, bridgeScript: '' },
    async () => null,
  );
  const onLoaded = vi.fn();
  window.onLoaded(onLoaded);

  const document = { url: PAGE_URL };
  await report('Fetch.requestPaused', { requestId: '0', frameId: 'window', resourceType: 'Document', request: document });
  // No script has been requested yet, so this page still counts as the empty first one and must
  // not cause a navigation.
  await report('Page.frameNavigated', { frame: { url: 'data:text/html,empty' } });
  await report('Page.loadEventFired'); // still the empty first page
  expect(onLoaded).not.toHaveBeenCalled();
  // The request for a script is the only sign that the application's page has started, as its
  // navigation is never reported here.
  const script = { url: `${PAGE_URL}page.js` };
  await report('Fetch.requestPaused', { requestId: '1', frameId: 'window', resourceType: 'Script', request: script });
  await report('Page.loadEventFired');
  expect(onLoaded).toHaveBeenCalledOnce();

  expect(opened).toEqual([PAGE_URL]);
  // After the script request, a blank page is no longer allowed, so the window opens `PAGE_URL` a
  // second time.
  await report('Page.frameNavigated', { frame: { url: 'about:blank' } });
  expect(opened).toEqual([PAGE_URL, PAGE_URL]);
});
