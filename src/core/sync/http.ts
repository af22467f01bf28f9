// Functions for all requests to the lab's server: size limits, timeouts, the application's version, and safe URL paths.
import type { AgentOptions } from 'node:http';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { TransportError } from '@orvane/application';
import { APP_VERSION_HEADER, IMAGE_TYPES } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { z } from 'zod';

export interface LabRequestInit extends RequestInit {
  /** The largest allowed response in bytes, after decompression. */
  mostBytes?: number;
  /** Called when the response begins, and for each part that arrives. */
  onHeard?: () => void;
}

export type Fetch = (url: URL, init?: LabRequestInit) => Promise<Response>;

/**
 * The largest allowed response in bytes, unless a request sets another limit. A year's collection statement at 500 invoices a day
 * has 73 MB.
 */
const MOST_ANSWER_BYTES = 128 * 1024 * 1024;
/**
 * The maximum number of objects and arrays in a response, because they need much memory. A year's collection statement has
 * 390,000. This limit isn't used if the request raises `mostBytes` above the default.
 */
const MOST_PARTS = 1024 * 1024;
/**
 * The maximum number of JSON values in a response, including objects and arrays. A year's collection statement has 3.3 million.
 * This limit isn't used if the request raises `mostBytes` above the default.
 */
const MOST_VALUES = 4_000_000;

/** The HTTP client for `fetch`. It is loaded at the first request, so that the application starts faster. */
let client: Promise<RequestInit['dispatcher']> | undefined;

/**
 * Returns an HTTP client to be used instead of Node's own client. In Node 24.18.1, that client throws an uncaught exception if the
 * server closes the connection before the response is completely read, and the exception ends the application. If Node was told to
 * use the network's proxy, the returned client uses it too.
 */
async function loadClient(): Promise<RequestInit['dispatcher']> {
  const { globalAgent } = await import('node:http');
  // Node sets `proxyEnv` if it was started with `NODE_USE_ENV_PROXY=1` or `--use-env-proxy`. Its types don't list `options`.
  const { proxyEnv }: AgentOptions = Reflect.get(globalAgent, 'options');
  if (proxyEnv) {
    const { EnvHttpProxyAgent } = await import('undici');
    return new EnvHttpProxyAgent();
  }
  // Loading only this module takes less time than loading the whole package.
  const { default: Agent } = await import('undici/lib/dispatcher/agent.js');
  return new Agent();
}

/**
 * Calls `fetch` with limits that protect against a faulty server. By default, redirects are refused, because patients' data must
 * not go to another address. A response larger than `mostBytes` is aborted. If `mostBytes` is above the default, the number of
 * JSON values isn't limited, so the caller must limit it. For error responses, `mostBytes` can't raise the default limit, because
 * they are read in one piece.
 */
export const fetchWithLimits: Fetch = async (url, { mostBytes = MOST_ANSWER_BYTES, onHeard, ...init } = {}) => {
  client ??= loadClient();
  const dispatcher = await client;
  // Lets Node notice connections that the server closed while the application was busy. A request on such a connection would fail.
  await nextTurn();
  const answer = await fetch(url, { redirect: 'error', dispatcher, ...init });
  onHeard?.();
  // Some guest networks respond with their own login page, which must not count as success.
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

/** Counts the objects, arrays and commas of a JSON text while it arrives. Characters inside strings don't count. */
class ContentCount {
  #parts = 0;
  #commas = 0;
  #inString = false;
  #escaped = false;

  get isPastLimit(): boolean {
    return this.#parts > MOST_PARTS || this.#parts + this.#commas > MOST_VALUES;
  }

  /** Counts the objects, arrays and commas in the next piece of the text. `for of` would be three times slower than this loop. */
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

/** How long the server may be silent before a request is aborted, in milliseconds. */
export const REQUEST_TIMEOUT_MS = 30_000;
/** How long a request may take in total, in milliseconds, even if data keeps arriving. */
const MOST_REQUEST_MS = 600_000;

/** Adds the application's version to every request, so that the server can tell an outdated application to update. */
export function withAppVersion(send: Fetch, appVersion: string): Fetch {
  return (url, init) => {
    const headers = new Headers(init?.headers);
    headers.set(APP_VERSION_HEADER, appVersion);
    return send(url, { ...init, headers });
  };
}

/**
 * Builds a URL path in which each part stays one segment. Empty parts, "." and ".." are refused, because they would change the
 * path. Encoding doesn't help: "%2E%2E" is treated like "..".
 */
export function path(...parts: string[]): string {
  return parts.map(part => `/${segment(part)}`).join('');
}

function segment(part: string): string {
  if (part === '' || part === '.' || part === '..') throw new DomainError('INVALID_REQUEST', 'INVALID_REQUEST');
  return encodeURIComponent(part);
}

/** Settles like `work`, but rejects with `TIMEOUT` if the signal aborts first. */
export function raceAbort<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  return new Promise((resolve, reject) => {
    const timeOut = () => reject(new TransportError('TIMEOUT'));
    if (signal.aborted) timeOut();
    signal.addEventListener('abort', timeOut, { once: true });
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', timeOut));
  });
}

/**
 * Estimates how many milliseconds it takes to send a request body over a slow connection. It assumes eight bytes per millisecond.
 */
export const estimateSlowestSendingMs = (body: RequestInit['body']): number => (typeof body === 'string' ? body.length / 8 : 0);

/** Aborts a request if the server is silent for too long, or if the request takes too long in total. */
export class SilenceTimeOut {
  readonly #end = new AbortController();
  readonly #silenceMs: number;
  readonly #latest: number;
  #timer: NodeJS.Timeout | undefined;

  /**
   * The server can only respond after the whole request was sent. So the first timeout is longer than the later ones, by
   * `sendingMs`.
   */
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
 * Parses a response body with the schema, or returns undefined if the body is invalid. It is validated first, because parsing
 * lists every fault, and millions of them would fill the memory.
 */
export function parseWithSchema<Schema extends z.ZodType>(schema: Schema, body: unknown): z.output<Schema> | undefined {
  return schema.validate(body) ? schema.parse(body) : undefined;
}

const contentTypeOf = (answer: Response) => answer.headers.get('content-type')?.split(';', 1)[0]?.trim().toLowerCase();

/** The response's image type, or undefined if it is no image or of a type that can't be shown. */
export function responseImageType(answer: Response) {
  const contentType = contentTypeOf(answer);
  return IMAGE_TYPES.find(type => type === contentType);
}

/** Discards a response that isn't needed, so that its connection can be used again. */
export async function discard(answer: Response): Promise<void> {
  await answer.body?.cancel().catch(() => {});
}
