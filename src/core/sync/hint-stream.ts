import { setTimeout as wait } from 'node:timers/promises';
import { SseParser } from './sse-parser.ts';

export interface Backoff {
  firstMs: number;
  maxMs: number;
}

export const STREAM_BACKOFF: Backoff = { firstMs: 1_000, maxMs: 30_000 };
/** A connection that lasted this long makes the next wait the first one again. */
export const STREAM_STABLE_MS = 30_000;

export interface HintStreamOptions {
  connect(signal: AbortSignal): Promise<Response>;
  backoff: Backoff;
  stableMs: number;
}

/**
 * Calls back for every event of the server's stream but its heartbeats, connecting anew whenever the stream ends, until the
 * answered function is called. Nothing that fails here is told: the sync's own timer goes on without hints.
 */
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
      // Hints may have been missed while there was no connection.
      if (hasConnected) hint();
      hasConnected = true;
      const since = Date.now();
      await read(answer.body, hint).catch(() => {});
      if (Date.now() - since >= stableMs) waitMs = backoff.firstMs;
    } catch {
      // Refused or unreachable: the next attempt comes after the wait, and the sync's passes tell of it.
    }
    await wait(waitMs, undefined, { signal: ended }).catch(() => {});
    waitMs = Math.min(waitMs * 2, backoff.maxMs);
  }
}

async function read(body: ReadableStream<Uint8Array>, hint: () => void): Promise<void> {
  const parser = new SseParser(({ event }) => {
    if (event !== 'heartbeat') hint();
  });
  // Leaving the loop, however it ends, cancels the body.
  for await (const text of body.pipeThrough(new TextDecoderStream())) parser.push(text);
}
