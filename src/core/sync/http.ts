// What every client of the lab's server shares: the one way out, with its limits, the version in each request, paths that stay
// the path meant, and time-outs.
import { TransportError } from '@orvane/application';
import { APP_VERSION_HEADER, IMAGE_TYPES } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { z } from 'zod';

export interface LabRequestInit extends RequestInit {
  /** How large the answer may grow, unpacked. */
  mostBytes?: number;
  /** Called when the answer begins, and with each piece of it that arrives. */
  onHeard?: () => void;
}

/** The one way out to the lab's server; the application makes it once, with its version in it, and hands it to every client. */
export type Fetch = (url: URL, init?: LabRequestInit) => Promise<Response>;

/** A year's collection at 500 invoices a day has 73 MB. Little enough to be held beside everything else. */
const MOST_ANSWER_BYTES = 128 * 1024 * 1024;
/** How many records and lists it may hold. Read, even `{"34":0}` takes 350 bytes. That collection has 390,000. */
const MOST_PARTS = 1024 * 1024;
/** How many values it may hold, records and lists among them. That collection has 3.3 million. */
const MOST_VALUES = 4_000_000;

/**
 * The platform's request for a server that may be wrong: patients' records never follow a redirect to another address, and an
 * answer breaks off where it grows past its limit. A few kilobytes can unpack to gigabytes. Whoever sets a higher limit than
 * the usual one reads the answer piece by piece, and sees to what the pieces hold; a refusal is read whole, and keeps to the
 * usual one.
 */
export const boundedFetch: Fetch = async (url, { mostBytes = MOST_ANSWER_BYTES, onHeard, ...init } = {}) => {
  const answer = await fetch(url, { redirect: 'error', ...init });
  onHeard?.();
  // The login page of a guests' network would count as done. A refusal goes by its status, also one that a proxy gives.
  if (answer.ok && answer.status !== 204 && contentTypeOf(answer) === 'text/html') {
    await discard(answer);
    throw new Error('A web page came in place of an answer');
  }
  const limit = answer.ok ? mostBytes : Math.min(mostBytes, MOST_ANSWER_BYTES);
  return answer.body ? new Response(answer.body.pipeThrough(breakOffPast(limit, onHeard)), answer) : answer;
};

function breakOffPast(mostBytes: number, onHeard?: () => void): TransformStream<Uint8Array, Uint8Array> {
  const content = mostBytes <= MOST_ANSWER_BYTES ? new ContentCount() : null;
  let bytes = 0;
  return new TransformStream({
    transform(piece, controller) {
      onHeard?.();
      bytes += piece.byteLength;
      content?.add(piece);
      if (bytes > mostBytes || content?.isPastLimit) controller.error(new RangeError('The answer is too large'));
      else controller.enqueue(piece);
    },
  });
}

const QUOTE = 0x22;
const COMMA = 0x2c;
const OPEN_LIST = 0x5b;
const BACKSLASH = 0x5c;
const OPEN_RECORD = 0x7b;

/** What a JSON text holds, counted as it arrives. Signs within its strings are what people wrote, and count for nothing. */
class ContentCount {
  #parts = 0;
  #commas = 0;
  #inString = false;
  #escaped = false;

  get isPastLimit(): boolean {
    return this.#parts > MOST_PARTS || this.#parts + this.#commas > MOST_VALUES;
  }

  /** Goes by index, which is three times as quick as `for of` here. */
  add(piece: Uint8Array): void {
    for (let at = 0; at < piece.length; at++) {
      const sign = piece[at];
      if (this.#escaped) this.#escaped = false;
      else if (sign === QUOTE) this.#inString = !this.#inString;
      else if (this.#inString) this.#escaped = sign === BACKSLASH;
      else if (sign === COMMA) this.#commas++;
      else if (sign === OPEN_RECORD || sign === OPEN_LIST) this.#parts++;
    }
  }
}

/** How long the server may be silent while it is asked or answers. */
export const REQUEST_TIMEOUT_MS = 30_000;
/** How long a request may take as a whole, however steadily its answer comes. */
const MOST_REQUEST_MS = 600_000;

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

/** How long a body may take to be sent. A poor line carries eight bytes in a millisecond. */
export const sendingMs = (body: RequestInit['body']): number => (typeof body === 'string' ? body.length / 8 : 0);

/** Ends a request whose server falls silent, or that takes too long as a whole. */
export class SilenceTimeOut {
  readonly #end = new AbortController();
  readonly #silenceMs: number;
  readonly #latest: number;
  #timer: NodeJS.Timeout | undefined;

  /** Before the server can say anything, the request has to be sent. */
  constructor(silenceMs: number, sendingMs: number, mostMs = MOST_REQUEST_MS) {
    this.#silenceMs = silenceMs;
    this.#latest = performance.now() + mostMs;
    this.#endAfter(silenceMs + sendingMs);
  }

  get signal(): AbortSignal {
    return this.#end.signal;
  }

  heard(): void {
    this.#endAfter(this.#silenceMs);
  }

  #endAfter(ms: number): void {
    clearTimeout(this.#timer);
    const atMost = this.#latest - performance.now();
    this.#timer = setTimeout(() => this.#end.abort(), Math.min(ms, atMost)).unref();
  }
}

/**
 * What the schema makes of a body; undefined when it refuses it. Tested before it is read: a reading lists every fault, and
 * those of an answer with millions of them would fill the memory.
 */
export function readAs<Schema extends z.ZodType>(schema: Schema, body: unknown): z.output<Schema> | undefined {
  return schema.validate(body) ? schema.parse(body) : undefined;
}

const contentTypeOf = (answer: Response) => answer.headers.get('content-type')?.split(';', 1)[0]?.trim().toLowerCase();

/** Undefined for an answer that is no picture, or one of a kind that this system does not show. */
export function imageTypeOf(answer: Response) {
  const contentType = contentTypeOf(answer);
  return IMAGE_TYPES.find(type => type === contentType);
}

/** Lets go of an answer that nobody will read, so that its connection is free again. */
export async function discard(answer: Response): Promise<void> {
  await answer.body?.cancel().catch(() => {});
}
