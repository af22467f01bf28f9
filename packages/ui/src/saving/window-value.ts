// Stores small values that must survive a page reload, which happens after every logout and lock. Only store ids, versions and
// modes, never patient data or typed text.

/** A value that survives a reload of the page. It is lost when the window closes. */
export class WindowValue<Value> {
  readonly #name: string;
  readonly #initial: Value;

  constructor(name: string, initial: Value) {
    this.#name = name;
    this.#initial = initial;
  }

  get(): Value {
    return this.#all()[this.#name] ?? this.#initial;
  }

  set(value: Value): void {
    // Uses `window.name` instead of `localStorage`, because `window.name` is never written to disk.
    window.name = JSON.stringify({ ...this.#all(), [this.#name]: value });
  }

  #all(): Readonly<Record<string, Value>> {
    return JSON.parse(window.name || '{}');
  }
}
