// Runs the steps of the demo lab's past in order of time. The server and all computers use the same clock.

export const MINUTE = 60_000;
/** The milliseconds that pass whenever the server reads its clock, so that the entries of its logs have rising times. */
const MOMENT = 20;

export interface Step {
  at: number;
  /** Does the step's work, and returns the steps that follow from it. */
  take: () => Promise<Step[]>;
}

/** A step from which no other steps follow. */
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

  /** Sets the clock to the time of each step and runs the step, the earliest first. Steps at or after `end` are left out. */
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
