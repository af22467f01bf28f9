// Sends every request without the bridge, as a harmful script in the page could.
import { REQUESTS } from '@orvane/requests';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openBackEnd, type TestBackEnd } from './test/back-end.ts';

/**
 * Taken from REQUESTS, so a new request is tested here without being added by hand. If it responds
 * without a login, it must also be added to OPEN.
 */
const CHANNELS = Object.values(REQUESTS).map(({ channel }) => channel);
/** Channels that respond without a login, if they are sent no payload. */
const OPEN = new Set([
  'computers:startup',
  'access:sessionState',
  'access:lock',
  'access:logout',
  'sync:syncStatus',
  'sync:syncNow',
  'sync:updateStatus',
  'sync:downloadUpdate',
  'sync:installUpdate',
  'sync:quitForUpdate',
]);

/**
 * For example, nested(2) gives [[1]]. The loop wraps the value from the inside out, so building
 * 50,000 levels needs no recursion.
 */
const nested = (depth: number): unknown => {
  let value: unknown = 1;
  for (let level = 0; level < depth; level++) value = [value];
  return value;
};
/**
 * The inherited names need JSON.parse, because it creates a real field called __proto__. In an
 * object literal, the same key would set the prototype instead.
 */
const GARBAGE: Record<string, unknown> = {
  nothing: null,
  'a number': 7,
  'a text': 'constructor',
  'a list': [{}],
  'inherited names': JSON.parse('{"constructor":1,"__proto__":{"id":"x"},"toString":null}'),
  'a huge text': { id: 'x'.repeat(1_000_000), reason: 'x'.repeat(1_000_000), query: 'x'.repeat(1_000_000) },
  'deep nesting': { id: nested(50_000), document: nested(50_000), rules: nested(50_000), items: nested(50_000) },
  'an unknown field': { unknown: true },
};

let backEnd: TestBackEnd;
// The tests share this back end and depend on their order: first it isn't activated, then it is
// activated, and then somebody logs in.
beforeAll(async () => {
  backEnd = await openBackEnd();
});
afterAll(() => backEnd.close());

/** The channels with an unexpected response, each with its code. */
async function strays(payload: unknown, isExpected: (channel: string, code: string) => boolean): Promise<string[]> {
  // Strays are collected instead of stopping at the first one, so a failed test names every
  // channel concerned.
  const found: string[] = [];
  for (const channel of CHANNELS) {
    const answer = await backEnd.ask(channel, payload);
    const code = answer.ok ? 'ok' : answer.code;
    if (!isExpected(channel, code)) found.push(`${channel}: ${code}`);
  }
  return found;
}

it('a computer that is not activated only responds to requests needed for activation', async () => {
  const open = ['computers:startup', 'access:sessionState', 'sync:updateStatus', 'sync:downloadUpdate', 'sync:installUpdate'];
  expect(
    await strays(undefined, (channel, code) =>
      [...open, 'sync:quitForUpdate'].includes(channel) ? code === 'ok' : ['INVALID_REQUEST', 'NOT_ACTIVATED'].includes(code),
    ),
  ).toEqual([]);
});

it('without a login, nobody can read or change anything', async () => {
  await backEnd.activate();
  expect(
    await strays(undefined, (channel, code) =>
      OPEN.has(channel) ? code === 'ok' : ['INVALID_REQUEST', 'NOT_LOGGED_IN'].includes(code),
    ),
  ).toEqual([]);
});

it.each(Object.entries(GARBAGE))('%s is refused by every request, and changes nothing', async (_, payload) => {
  // Without a login, a request could be refused with NOT_LOGGED_IN, which would say nothing about
  // its payload.
  await backEnd.login('anjali');
  const before = await backEnd.core.pendingChanges();
  expect(await strays(payload, (_, code) => code === 'INVALID_REQUEST')).toEqual([]);
  expect(await backEnd.core.pendingChanges()).toEqual(before);
  expect(backEnd.logged).toEqual([]);
  // The channels for locking and logging out get the garbage too, so this shows that neither of
  // them acted on it.
  expect(await backEnd.api.sessionState()).toMatchObject({ status: 'active' });
});
