/*
 * Drives a `Session` over two in-memory streams in place of the browser's pipes, so that each test
 * decides how bytes arrive and when the stream ends. The answers carry id 1, the number of a new
 * connection's first call.
 */
import { PassThrough } from 'node:stream';
import { expect, it } from 'vitest';
import { Connection, LONGEST_MESSAGE, Session } from './connection.ts';

function open() {
  const toBrowser = new PassThrough();
  const fromBrowser = new PassThrough();
  return { toBrowser, fromBrowser, session: new Session(new Connection(toBrowser, fromBrowser)) };
}

it('joins messages that arrive in parts', async () => {
  const { fromBrowser, session } = open();
  const answer = session.send('Browser.getVersion');
  // The `é` is two bytes in UTF-8, so writing single bytes also splits a character.
  const bytes = Buffer.from('{"method":"Page.loadEventFired","params":{}}\0{"id":1,"result":{"product":"é"}}\0');
  for (const byte of bytes) fromBrowser.write(Buffer.of(byte));
  expect(await answer).toEqual({ product: 'é' });
});

it('rejects waiting calls when the browser has closed', async () => {
  const { fromBrowser, session } = open();
  const answer = session.send('Browser.getVersion');
  fromBrowser.destroy();
  await expect(answer).rejects.toThrow('The window has gone');
  await expect(session.send('Browser.getVersion')).rejects.toThrow('The window has gone');
});

it('ignores a message that is too long and reads the next one', async () => {
  const { fromBrowser, session } = open();
  const answer = session.send('Browser.getVersion');
  // Four parts reach the limit exactly and are still kept; the fifth exceeds it, and the text is
  // dropped up to the next zero byte.
  const part = Buffer.alloc(LONGEST_MESSAGE / 4, 'x');
  for (let count = 0; count < 5; count++) fromBrowser.write(part);
  fromBrowser.write('\0{"id":1,"result":{"product":"next"}}\0');
  expect(await answer).toEqual({ product: 'next' });
});
