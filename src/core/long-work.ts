import { setImmediate as nextTurn } from 'node:timers/promises';

/** How long one piece of work may keep the back end to itself: a person typing must not notice. */
const SLICE_MS = 15;

/** Breaks for work that takes seconds on the back end's one thread: whoever waits is served between two slices of it. */
export class Breaks {
  #sliceEnds = performance.now() + SLICE_MS;

  /** Checked before each `take`, so that work without need of a break goes straight on. */
  get due(): boolean {
    return performance.now() >= this.#sliceEnds;
  }

  async take(): Promise<void> {
    await nextTurn();
    this.#sliceEnds = performance.now() + SLICE_MS;
  }
}
