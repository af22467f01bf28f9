/*
 * Requests a published file one address at a time and returns the first answer that isn't a
 * redirect, whatever its status.
 */
import { discard, type Fetch, fetchWithLimits, type LabRequestInit } from '../../core/sync/http.ts';

const REDIRECTS = [301, 302, 303, 307, 308];
const MOST_REDIRECTS = 10;

/**
 * Follows redirects itself, because `fetch` would also follow them from https to http, where attackers could replace the file.
 */
export async function fetchPublished(
  address: URL,
  limits: Pick<LabRequestInit, 'mostBytes' | 'signal'>,
  send: Fetch = fetchWithLimits,
): Promise<Response> {
  let url = address;
  // Allows 11 requests: the first one and ten redirects.
  for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
    const answer = await send(url, { headers: { 'Cache-Control': 'no-cache' }, redirect: 'manual', ...limits });
    // A redirect status without a `location` header is returned like a normal answer.
    const location = REDIRECTS.includes(answer.status) ? answer.headers.get('location') : null;
    if (location === null) return answer;
    await discard(answer);
    // A relative location such as `/store` is resolved against the current address, not the first
    // one.
    const next = new URL(location, url);
    // Plain http is accepted only while the current address is http too, so a chain that has
    // reached https can't go back.
    if (next.protocol !== 'https:' && !(next.protocol === 'http:' && url.protocol === 'http:')) {
      throw new Error('The downloads address leads out of https');
    }
    url = next;
  }
  throw new Error('The downloads address leads in circles');
}
