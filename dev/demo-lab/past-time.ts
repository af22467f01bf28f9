// Runs the steps that create the demo lab's made-up history, oldest first. The server and all computers use the same simulated
// clock.

export const MINUTE = 60_000;
/**
 * The history ends a minute before the demo lab starts. The server's simulated clock may be some seconds ahead of the other clocks,
 * but must not reach the future.
 */
export const getHistoryEnd = (now: Date): number => now.getTime() - MINUTE;

/**
 * The server's simulated clock moves forward by at least this many milliseconds at each reading, so that log entries have
 * different times.
 */
const MOMENT = 20;

export interface Step {
  at: number;
  /** Does the step's work, and returns the steps that follow from it. */
  take: () => Promise<Step[]>;
}

/** Creates a step in the demo lab's simulated history. This step doesn't create further steps. */
export const step = (at: number, work: () => Promise<unknown>): Step => ({
  at,
  async take() {
    await work();
    return [];
  },
});

export class PastTime {
  #now: number;
  #lastLook = 0;

  constructor(begin: number) {
    this.#now = begin;
  }

  readonly now = (): Date => new Date(this.#now);

  readonly atServer = (): Date => {
    this.#lastLook = Math.max(this.#lastLook + MOMENT, this.#now);
    return new Date(this.#lastLook);
  };

  /** Runs the steps in the order of their times, each with the clock set to its time. Steps at or after `end` are left out. */
  async live(steps: readonly Step[], end: number): Promise<void> {
    const open = [...steps];
    for (;;) {
      open.sort((a, b) => b.at - a.at);
      const next = open.pop();
      if (!next || next.at >= end) break;
      this.#now = next.at;
      open.push(...(await next.take()));
    }
    this.#now = end;
  }
}
