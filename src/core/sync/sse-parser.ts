export interface ServerSentEvent {
  /** "message" when the event was not named. */
  event: string;
  data: string;
}

/** What a line and an event may hold; past it the text is no stream of hints, and would only fill the memory. */
const MOST_LINE_CHARS = 64 * 1024;
const MOST_DATA_LINES = 1000;

/** Reads server-sent events from text that arrives in pieces of any size. Fails on a line or an event without an end. */
export class SseParser {
  readonly #onEvent: (event: ServerSentEvent) => void;
  /** The text after the last line break, waiting for the rest of its line. */
  #buffer = '';
  #event = '';
  #data: string[] = [];
  #hasData = false;
  /** The text so far ended in a carriage return: a line feed that opens the next piece belongs to it. */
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

  /** Takes one line, without its break. */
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
