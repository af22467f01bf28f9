/*
 * Checks which feed entries become an offer, and which redirects are followed when something
 * published is fetched. Nothing here uses the network: the feed is a plain object, and
 * `fetchPublished` gets its own `send` function.
 */
import { expect, it } from 'vitest';
import { pickUpdate } from './feed.ts';
import { fetchPublished } from './fetch-published.ts';

/**
 * 2.10.0 is newer than 2.9.9 only if the parts are compared as numbers; as text it would come
 * first.
 */
const entry = { version: '2.10.0', file: 'Orvane setup.exe', sha256: 'a'.repeat(64), size: 1, notes: 'ignored' };
const pick = (change: object, appVersion = '2.9.9') =>
  pickUpdate({ platforms: { 'win-x64': { ...entry, ...change } } }, 'win-x64', appVersion, 'https://get.example/app//');

it('offers the newer version with its download address', () => {
  expect(pick({})?.url.href).toBe('https://get.example/app/2.10.0/Orvane%20setup.exe');
  expect(pick({}, 'development')).not.toBeNull();
});

// `03.0.0` and `2.9.9` fit the pattern for versions, so the version comparison has to turn them
// down. `setup..exe` has only permitted characters and fails because of its two dots.
it.each([
  { version: '2.9.9' },
  { version: '2.9' },
  { version: '03.0.0' },
  { sha256: 'A'.repeat(64) },
  { size: 0 },
  { size: 1.5 },
  { file: '../setup.exe' },
  { file: 'a/setup.exe' },
  { file: '.' },
  { file: 'setup..exe' },
  { file: '' },
])('offers no update for %o', change => {
  expect(pick(change)).toBeNull();
});

it.each([undefined, [], { platforms: null }, { platforms: { 'mac-x64': entry } }])('offers no update if the feed is %o', feed => {
  expect(pickUpdate(feed, 'win-x64', '1.0.0', 'https://get.example')).toBeNull();
});

it.each([
  ['https://a.example/', 'https://b.example/setup', true],
  ['http://127.0.0.1/', 'http://127.0.0.1/setup', true],
  ['https://a.example/', 'http://a.example/setup', false],
  ['http://127.0.0.1/', 'data:text/plain,setup', false],
])('a redirect from %s to %s: followed is %s', async (from, to, isFollowed) => {
  const fetched: string[] = [];
  const serve = async (url: URL) => {
    fetched.push(url.href);
    return url.href === from ? new Response(null, { status: 302, headers: { location: to } }) : new Response('setup');
  };
  const answer = fetchPublished(new URL(from), {}, serve);
  if (isFollowed) expect(await (await answer).text()).toBe('setup');
  else await expect(answer).rejects.toThrow('out of https');
  // A refused address must not even be requested, so only the first one is listed.
  expect(fetched).toEqual(isFollowed ? [from, to] : [from]);
});
