// What outlasts the page, which is loaded anew whenever someone leaves it: ids, versions and modes alone, never a word about a
// patient nor one that was typed.

/** A value that this window keeps until it closes. */
export class Kept<Value> {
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
    // Unlike the page's storage, the window's own name is never written to the disk.
    window.name = JSON.stringify({ ...this.#all(), [this.#name]: value });
  }

  #all(): Readonly<Record<string, Value>> {
    return JSON.parse(window.name || '{}');
  }
}
