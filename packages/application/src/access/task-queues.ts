import { AccessError } from './access-error.ts';

/**
 * How many password and PIN checks may wait in one queue. After several wrong passwords, each check is delayed by up to a minute,
 * so a longer queue would keep users from logging in. Users don't reach this limit in normal use.
 */
const MOST_WAITING = 5;

interface Queue {
  last: Promise<void>;
  /** The number of tasks in the queue, including the running one. */
  length: number;
}

/**
 * Runs tasks with the same key in order, each after the previous one has ended. Tasks with different keys don't wait for each
 * other.
 */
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
