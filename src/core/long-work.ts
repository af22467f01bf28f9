import { setImmediate as nextTurn } from 'node:timers/promises';

/** The longest time, in milliseconds, that long work may block the back end. A longer pause would be noticed while typing. */
const SLICE_MS = 15;

/** Interrupts work that takes seconds on the back end's only thread, so that waiting requests are handled in between. */
export class BreakTimer {
  #sliceEnds = performance.now() + SLICE_MS;

  /** True if the work has run so long that `take` should pause it. The back end then handles waiting requests. */
  get due(): boolean {
    return performance.now() >= this.#sliceEnds;
  }

  async take(): Promise<void> {
    await nextTurn();
    this.#sliceEnds = performance.now() + SLICE_MS;
  }
}
