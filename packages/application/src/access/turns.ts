import { AccessError } from './access-error.ts';

/** Each check may take a minute, so a longer queue would keep everybody out: no person makes one, but a script could. */
const MOST_WAITING = 5;

interface Queue {
  last: Promise<void>;
  /** The work under way and what waits behind it. */
  length: number;
}

/** Lets work of one key run one at a time, in the order it came; work of other keys does not wait for it. */
export class Turns {
  readonly #queues = new Map<string | symbol, Queue>();

  async take<Result>(key: string | symbol, work: () => Promise<Result>): Promise<Result> {
    const queue = this.#queues.get(key) ?? { last: Promise.resolve(), length: 0 };
    if (queue.length > MOST_WAITING) throw new AccessError('TOO_MANY_ATTEMPTS');
    this.#queues.set(key, queue);
    queue.length++;
    const outcome = queue.last.then(work);
    const done = () => {
      if (--queue.length === 0) this.#queues.delete(key);
    };
    queue.last = outcome.then(done, done);
    return outcome;
  }
}
