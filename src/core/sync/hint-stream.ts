import { setTimeout as wait } from 'node:timers/promises';
import { SseParser } from './sse-parser.ts';

export interface Backoff {
  firstMs: number;
  maxMs: number;
}

export const STREAM_BACKOFF: Backoff = { firstMs: 1_000, maxMs: 30_000 };
/**
 * If a connection lasted at least this many milliseconds, the wait before the next reconnection is short again. Otherwise it
 * doubles each time.
 */
export const STREAM_STABLE_MS = 30_000;

export interface HintStreamOptions {
  connect(signal: AbortSignal): Promise<Response>;
  backoff: Backoff;
  stableMs: number;
}

/** Calls `onHint` whenever the server announces changes, and after each reconnection. Call the returned function to stop. */
export function subscribeToHints(options: HintStreamOptions, onHint: () => void): () => void {
  const end = new AbortController();
  const hint = () => {
    if (!end.signal.aborted) onHint();
  };
  void stream(options, hint, end.signal);
  return () => end.abort();
}

async function stream({ connect, backoff, stableMs }: HintStreamOptions, hint: () => void, ended: AbortSignal): Promise<void> {
  let waitMs = backoff.firstMs;
  let hasConnected = false;
  while (!ended.aborted) {
    try {
      const answer = await connect(ended);
      if (!answer.body) throw new Error('The stream has no body');
      // While the connection was broken, the server may have announced new entries. So a sync is requested.
      if (hasConnected) hint();
      hasConnected = true;
      const since = Date.now();
      await read(answer.body, hint).catch(() => {});
      if (Date.now() - since >= stableMs) waitMs = backoff.firstMs;
    } catch {
      // The server refused the connection or couldn't be reached. The sync reports such problems, so this loop only waits and
      // connects again.
    }
    await wait(waitMs, undefined, { signal: ended }).catch(() => {});
    waitMs = Math.min(waitMs * 2, backoff.maxMs);
  }
}

async function read(body: ReadableStream<Uint8Array>, hint: () => void): Promise<void> {
  const parser = new SseParser(({ event }) => {
    if (event !== 'heartbeat') hint();
  });
  // Leaving this loop, even by an error, also closes the connection.
  for await (const text of body.pipeThrough(new TextDecoderStream())) parser.push(text);
}
