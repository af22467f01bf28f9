import { AccessError } from './access-error.ts';

/**
 * How many login attempts and similar tasks may wait in one queue. A task can take a minute, so a longer queue would keep users
 * from logging in. Only a script could fill the queue.
 */
const MOST_WAITING = 5;

interface Queue {
  last: Promise<void>;
  /** The number of tasks in the queue, including the running one. */
  length: number;
}

/** Runs the tasks of one key one after another, in order. Tasks of different keys don't wait for each other. */
export class TaskQueues {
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
