export interface ServerSentEvent {
  /** "message" when the event was not named. */
  event: string;
  data: string;
}

/** Reads server-sent events from text that arrives in pieces of any size. */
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
      this.#data.push(value);
      this.#hasData = true;
    }
  }
}
