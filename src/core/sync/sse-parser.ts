export interface ServerSentEvent {
  /** The event's name, or "message" if it has none. */
  event: string;
  data: string;
}

/** Limits for server-sent events, so that a faulty response can't fill the memory. */
const MOST_LINE_CHARS = 64 * 1024;
const MOST_DATA_LINES = 1000;

/** Reads server-sent events from text that arrives in parts of any size. Throws if a line or an event is too long. */
export class SseParser {
  readonly #onEvent: (event: ServerSentEvent) => void;
  /** The text after the last line break, until the rest of its line arrives. */
  #buffer = '';
  #event = '';
  #data: string[] = [];
  #hasData = false;
  /**
   * Whether the last chunk ended in a carriage return. If the next chunk starts with a line feed, both characters are one line
   * break.
   */
  #skipLf = false;

  constructor(onEvent: (event: ServerSentEvent) => void) {
    this.#onEvent = onEvent;
  }

  push(chunk: string): void {
    if (chunk === '') return;
    const text = this.#buffer + (this.#skipLf && chunk.startsWith('\n') ? chunk.slice(1) : chunk);
    this.#skipLf = chunk.endsWith('\r');
    const lines = text.split(/\r\n|\r|\n/);
    this.#buffer = lines.pop() ?? '';
    for (const line of lines) this.line(line);
    if (this.#buffer.length > MOST_LINE_CHARS) throw new Error('The line is too long');
  }

  /** Reads one line of the event stream, without its line break. An empty line ends an event. */
  line(line: string): void {
    if (line === '') {
      if (this.#hasData || this.#event !== '') this.#onEvent({ event: this.#event || 'message', data: this.#data.join('\n') });
      this.#event = '';
      this.#data = [];
      this.#hasData = false;
      return;
    }
    const [, field, value = ''] = /^([^:]*)(?:: ?(.*))?$/s.exec(line) ?? [];
    if (field === 'event') this.#event = value;
    if (field === 'data') {
      if (this.#data.length === MOST_DATA_LINES) throw new Error('The event is too long');
      this.#data.push(value);
      this.#hasData = true;
    }
  }
}
