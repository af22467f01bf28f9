import { useLatest } from '@orvane/ui-kit';
import { useCallback, useState } from 'react';
import { useRegisterSaves } from '../../saving/running-saves.ts';
import { codeOf } from '../../words/refusal.ts';
import { CHANGED_ELSEWHERE } from '../entry-problems.ts';

const SAVE_DELAY_MS = 500;

export type SaveStatus = 'idle' | 'waiting' | 'saving' | 'saved' | 'failed' | 'stopped';

export interface SaveState {
  status: SaveStatus;
  /** The error code if the last save failed, otherwise null. */
  problem: string | null;
}

/**
 * Runs one save at a time, shortly after the last change. Each change must contain all values, because only the newest is sent.
 * Without a delay (`delayMs` is null), changes wait for `sendWaiting` or `flush`.
 */
export class Autosaver<What> {
  readonly #save: (what: What) => Promise<unknown>;
  readonly #delayMs: number | null;
  readonly #tell: (state: SaveState) => void;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #pending: (() => What) | null = null;
  /** Whether the pending change may be sent now. False while the user may still be typing. */
  #isDue = false;
  #flight: Promise<void> | null = null;
  #status: SaveStatus = 'idle';
  #isGivenUp = false;
  #problem: string | null = null;

  constructor(save: (what: What) => Promise<unknown>, delayMs: number | null, tell: (state: SaveState) => void) {
    this.#save = save;
    this.#delayMs = delayMs;
    this.#tell = tell;
  }

  /**
   * Waits until `delayMs` have passed since the last call, then saves. `make` is called only when the save starts, so that the
   * latest values are sent.
   */
  schedule(make: () => What): void {
    if (this.#status === 'stopped') return;
    this.#pending = make;
    this.#isDue = false;
    clearTimeout(this.#timer);
    if (this.#delayMs !== null) this.#timer = setTimeout(() => this.sendWaiting(), this.#delayMs);
    if (!this.#flight) this.#show('waiting');
  }

  /**
   * Saves the waiting change immediately, or after the running save. If a newer change is made before that, it replaces this one,
   * and has to be sent itself.
   */
  sendWaiting(): Promise<void> {
    clearTimeout(this.#timer);
    this.#isDue = true;
    this.#flight ??= this.#saveAll().finally(() => {
      this.#flight = null;
    });
    return this.#flight;
  }

  /** Saves all waiting changes immediately, including those whose save failed. Resolves to whether everything is saved. */
  async flush(): Promise<boolean> {
    await this.#flight;
    do {
      // Changes made while the previous save was running are saved as well.
      await this.sendWaiting();
    } while (this.#pending && !this.#isRefused);
    return !this.#isRefused;
  }

  /** Call this when the user leaves although saving failed. Then the failed changes aren't sent again when the screen closes. */
  giveUp(): void {
    this.#isGivenUp = this.#status === 'failed';
  }

  /**
   * Called when the screen closes. Saves the waiting changes. If the user has chosen to discard them, saves only what
   * `makeInstead` returns, or nothing if that is null.
   */
  async close(makeInstead: () => What | null = () => null): Promise<void> {
    if (this.#isGivenUp) {
      const what = makeInstead();
      if (what === null) return;
      this.#pending = () => what;
    }
    await this.flush();
  }

  get #isRefused(): boolean {
    return this.#status === 'failed' || this.#status === 'stopped';
  }

  async #saveAll(): Promise<void> {
    while (this.#pending && this.#isDue && this.#status !== 'stopped') {
      const make = this.#pending;
      this.#pending = null;
      this.#show('saving');
      try {
        await this.#save(make());
        this.#problem = null;
        this.#show(this.#pending ? 'waiting' : 'saved');
      } catch (error) {
        this.#fail(codeOf(error), make);
        return;
      }
    }
  }

  #fail(code: string, make: () => What): void {
    this.#problem = code;
    if (CHANGED_ELSEWHERE.has(code)) {
      this.#pending = null;
      clearTimeout(this.#timer);
      this.#show('stopped');
    } else {
      this.#pending ??= make;
      this.#show('failed');
    }
  }

  #show(status: SaveStatus): void {
    this.#status = status;
    this.#isGivenUp = false;
    this.#tell({ status, problem: this.#problem });
  }
}

interface Autosave<What> extends SaveState {
  schedule(make: () => What): void;
  sendWaiting(): void;
  flush(): Promise<boolean>;
}

type AutosaveOptions<What> = {
  delayMs?: number | null | undefined;
  /** Returns what must still be saved if the user discards changes whose save failed. Null if there is nothing. */
  makeAfterDiscard?: () => What | null;
};

/** Creates an autosaver for a screen. When the screen closes or the program quits, waiting changes are still saved. */
export function useAutosave<What>(
  save: (what: What) => Promise<unknown>,
  { delayMs = SAVE_DELAY_MS, makeAfterDiscard }: AutosaveOptions<What> = {},
): Autosave<What> {
  const [state, setState] = useState<SaveState>({ status: 'idle', problem: null });
  const latestSave = useLatest(save);
  const [saver] = useState(() => new Autosaver<What>(what => latestSave.current(what), delayMs, setState));
  // `isRefused` is left out, because it would cancel the user's attempt to leave. The screen itself already warns about unsaved
  // values.
  useRegisterSaves({
    isWaiting: state.status === 'waiting' || state.status === 'saving',
    hurry: () => saver.close(makeAfterDiscard),
    giveUp: () => saver.giveUp(),
  });
  return {
    ...state,
    schedule: useCallback(make => saver.schedule(make), [saver]),
    sendWaiting: useCallback(() => void saver.sendWaiting(), [saver]),
    flush: useCallback(() => saver.flush(), [saver]),
  };
}
