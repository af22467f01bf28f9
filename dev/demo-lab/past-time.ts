// The demo lab's past is lived through in order of time, by everybody on the same clock.

export const MINUTE = 60_000;
/** How much later each look at the server's clock finds it, so that its log and its audit log stand in order. */
const MOMENT = 20;

export interface Step {
  at: number;
  /** Answers the steps that follow from it. */
  take: () => Promise<Step[]>;
}

/** A step after which nothing more comes of it. */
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

  /** Takes every step at its time, and leaves those that the end doesn't reach. */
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
