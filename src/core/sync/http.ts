// What every client of the lab's server shares: the version in each request, paths that stay the path meant, and time-outs.
import { TransportError } from '@orvane/application';
import { APP_VERSION_HEADER, IMAGE_TYPES } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';

/** The one way out to the lab's server; the application makes it once, with its version in it, and hands it to every client. */
export type Fetch = (url: URL, init?: RequestInit) => Promise<Response>;

/** How long one request may take, its answer read to the end. */
export const REQUEST_TIMEOUT_MS = 30_000;

/** No request leaves without the application's version, by which the server tells an outdated one to update. */
export function withAppVersion(send: Fetch, appVersion: string): Fetch {
  return (url, init) => {
    const headers = new Headers(init?.headers);
    headers.set(APP_VERSION_HEADER, appVersion);
    return send(url, { ...init, headers });
  };
}

/**
 * A route from its parts, each kept to one segment. An empty part, "." and ".." would name another route, and encoding does
 * not help: "%2E%2E" is taken out of an address just like "..".
 */
export function path(...parts: string[]): string {
  return parts.map(part => `/${segment(part)}`).join('');
}

function segment(part: string): string {
  if (part === '' || part === '.' || part === '..') throw new DomainError('INVALID_REQUEST', 'INVALID_REQUEST');
  return encodeURIComponent(part);
}

/** Settles as the work does, unless the signal fires first: then the work's outcome no longer matters. */
export function raceAbort<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timeOut = () => reject(new TransportError('TIMEOUT'));
    if (signal.aborted) timeOut();
    signal.addEventListener('abort', timeOut, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', timeOut));
  });
}

/** Undefined for an answer that is no picture, or one of a kind that this system does not show. */
export function imageTypeOf(answer: Response) {
  const contentType = answer.headers.get('content-type')?.split(';', 1)[0]?.trim().toLowerCase();
  return IMAGE_TYPES.find(type => type === contentType);
}

/** Lets go of an answer that nobody will read, so that its connection is free again. */
export async function discard(answer: Response): Promise<void> {
  await answer.body?.cancel().catch(() => {});
}
