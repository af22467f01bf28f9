import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Command = keyof Commands;
type Event = keyof Events;

type Params<C extends Command> = Commands[C]['paramsType'];
type Answer<C extends Command> = Promise<Commands[C]['returnType']>;

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
  sessionId?: string;
}

/**
 * The maximum length of a message from the browser, in characters. Longer messages are dropped, because a text that exceeds
 * JavaScript's limit would crash the back end.
 */
export const LONGEST_MESSAGE = 128 * 1024 * 1024;

/** Communicates with the browser over two pipes. Messages are JSON texts, each followed by a zero byte. */
export class Connection {
  readonly #toBrowser: Writable;
  readonly #waiting = new Map<number, PromiseWithResolvers<unknown>>();
  readonly #listeners = new Map<string, ((params: unknown) => void)[]>();
  #lastId = 0;
  #isClosed = false;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    // Writing fails if the browser has just ended. `close` then rejects all waiting calls.
    toBrowser.on('error', () => this.close());
    fromBrowser.on('close', () => this.close());
    fromBrowser.on('error', () => this.close());

    let parts: string[] = [];
    let length = 0;
    const add = (piece: string) => {
      length += piece.length;
      if (length <= LONGEST_MESSAGE) parts.push(piece);
      else parts = [];
    };
    fromBrowser.setEncoding('utf8').on('data', (text: string) => {
      const pieces = text.split('\0');
      for (const piece of pieces.slice(0, -1)) {
        add(piece);
        if (length <= LONGEST_MESSAGE) this.#receive(JSON.parse(parts.join('')));
        parts = [];
        length = 0;
      }
      add(pieces.at(-1) ?? '');
    });
  }

  /** Sends a command to the browser, or to one of its pages if `session` is set. */
  call<C extends Command>(session: string | undefined, method: C, ...[params]: Params<C>): Answer<C> {
    const answer = Promise.withResolvers<unknown>();
    if (this.#isClosed) {
      answer.reject(new WindowGone());
    } else {
      this.#waiting.set(++this.#lastId, answer);
      this.#toBrowser.write(`${JSON.stringify({ id: this.#lastId, method, params, sessionId: session })}\0`);
    }
    return answer.promise as Answer<C>;
  }

  listen<E extends Event>(session: string | undefined, event: E, listener: (...params: Events[E]) => void): void {
    const key = listenerKey(session, event);
    this.#listeners.set(key, [...(this.#listeners.get(key) ?? []), listener as (params: unknown) => void]);
  }

  close(): void {
    this.#isClosed = true;
    for (const answer of this.#waiting.values()) answer.reject(new WindowGone());
    this.#waiting.clear();
  }

  #receive({ id, method, params, result, error, sessionId }: Message): void {
    if (id === undefined) {
      for (const listener of this.#listeners.get(listenerKey(sessionId, method ?? '')) ?? []) listener(params);
      return;
    }
    const answer = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) answer?.reject(new Error(error.message));
    else answer?.resolve(result);
  }
}

/**
 * Sends commands to one page, or to the browser itself, and receives events from it. All sessions of a browser share one
 * `Connection`.
 */
export class Session {
  readonly #connection: Connection;
  readonly #id: string | undefined;

  constructor(connection: Connection, id?: string) {
    this.#connection = connection;
    this.#id = id;
  }

  send<C extends Command>(method: C, ...params: Params<C>): Answer<C> {
    return this.#connection.call(this.#id, method, ...params);
  }

  /**
   * Sends a command without waiting for the result. Errors are ignored, because they only mean that the page or window has
   * closed.
   */
  post<C extends Command>(method: C, ...params: Params<C>): void {
    this.send(method, ...params).catch(() => {});
  }

  on<E extends Event>(event: E, listener: (...params: Events[E]) => void): void {
    this.#connection.listen(this.#id, event, listener);
  }
}

class WindowGone extends Error {
  override name = 'WindowGone';
  constructor() {
    super('The window has gone');
  }
}

const listenerKey = (session: string | undefined, event: string) => `${session ?? ''} ${event}`;
