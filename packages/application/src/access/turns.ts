/** Lets work of one key run one at a time, in the order it came; work of other keys does not wait for it. */
export class Turns {
  readonly #last = new Map<string | symbol, Promise<void>>();

  take<Result>(key: string | symbol, work: () => Promise<Result>): Promise<Result> {
    const outcome = (this.#last.get(key) ?? Promise.resolve()).then(work);
    const done = () => {
      if (this.#last.get(key) === settled) this.#last.delete(key);
    };
    const settled = outcome.then(done, done);
    this.#last.set(key, settled);
    return outcome;
  }
}
