import { setImmediate as nextTurn } from 'node:timers/promises';

/** The longest time, in milliseconds, that long work may block the back end. A longer pause would be noticed while typing. */
const SLICE_MS = 15;

/** Interrupts work that takes seconds on the back end's only thread, so that waiting requests are handled in between. */
export class BreakTimer {
  #sliceEnds = performance.now() + SLICE_MS;

  /**
   * Whether the work has run long enough to be paused for waiting requests. Call `take`, which pauses it, only if this is true.
   */
  get due(): boolean {
    return performance.now() >= this.#sliceEnds;
  }

  async take(): Promise<void> {
    await nextTurn();
    this.#sliceEnds = performance.now() + SLICE_MS;
  }
}
