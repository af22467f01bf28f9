import type { AuditDropReason } from '../audit/upload-audit.ts';
import type { AuditOutbox, Clock } from '../store/index.ts';
import { type FirstSyncStep, FirstSyncSteps } from './first-sync-steps.ts';
import { passFailure } from './problems.ts';
import { SyncPass } from './sync-pass.ts';
import type { SyncCounts, SyncStore } from './sync-store.ts';
import type { SyncTransport } from './sync-transport.ts';

const INTERVAL_MS = 30_000;
export const BACKOFF_FIRST_MS = 2_000;
export const BACKOFF_MAX_MS = 60_000;

const MINUTE_MS = 60_000;
/** A clock this far off is about right. */
const CLOCK_ALLOWANCE_MS = 10 * MINUTE_MS;
const wrongByMinutes = (aheadMs: number): number | null =>
  Math.abs(aheadMs) > CLOCK_ALLOWANCE_MS ? Math.round(aheadMs / MINUTE_MS) : null;

/** One-shot timers. */
export interface Scheduler<Handle = unknown> {
  set(work: () => void, ms: number): Handle;
  clear(handle: Handle): void;
}

export const globalTimers: Scheduler<ReturnType<typeof setTimeout>> = {
  set: (work, ms) => setTimeout(work, ms),
  clear: handle => clearTimeout(handle),
};

export interface SyncClientOptions {
  /** Over the plain queue: on the one that asks for a sync after each run, a pass would never be the last. */
  store: SyncStore;
  transport: SyncTransport;
  clock: Clock;
  scheduler?: Scheduler;
  /** The wait between passes while nothing fails. */
  intervalMs?: number;
  /** Without one, no audit events are uploaded. */
  audit?: AuditOutbox;
  /** Told each problem once, when it begins. */
  onProblem?: (code: string) => void;
  onAuditDropped?: (reason: AuditDropReason, count: number) => void;
}

export interface SyncStatus extends SyncCounts {
  turnedAway: { reason: string; count: number }[];
  /** Whether the server answered in the latest pass. */
  online: boolean;
  upgradeRequired: boolean;
  blocked: boolean;
  /** Why the latest pass stopped. */
  lastError: string | null;
  lastSyncedAt: string | null;
  /** How far this computer's clock is ahead, less than 0 when it is behind; null while it is about right, or nobody can tell. */
  clockAheadMinutes: number | null;
  /** Null once the first copy of the lab was complete. */
  firstSync: { steps: FirstSyncStep[] } | null;
}

/**
 * Moves this computer's work to the lab's server and the lab's work here, one pass after another: every half minute, sooner
 * after a change, a hint of the server or a person's wish, later after failures. No failure leaves a pass.
 */
export class SyncClient {
  readonly #options: SyncClientOptions;
  readonly #scheduler: Scheduler;
  readonly #steps: FirstSyncSteps;
  readonly #pass: SyncPass;
  #running: Promise<void> | null = null;
  /** Another pass was asked for during the one that runs. */
  #rerun = false;
  #started = false;
  #stopped = false;
  #timer: { handle: unknown } | null = null;
  #unsubscribe: (() => void) | null = null;
  #failures = 0;
  #online = false;
  #upgradeRequired = false;
  #blocked = false;
  #lastError: string | null = null;

  constructor(options: SyncClientOptions) {
    this.#options = options;
    this.#scheduler = options.scheduler ?? globalTimers;
    this.#steps = new FirstSyncSteps(options.clock);
    this.#pass = new SyncPass(options, this.#steps, {
      answered: () => {
        this.#online = true;
      },
      problem: code => this.#tell(code),
    });
  }

  /** Starts a run of passes, or asks the one under way for one more; either way completes with it. */
  runOnce(): Promise<void> {
    if (this.#running) {
      this.#rerun = true;
      return this.#running;
    }
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#running = promise;
    void this.#run().then(resolve);
    return promise;
  }

  notifyLocalChange(): void {
    if (this.#started) void this.runOnce();
  }

  start(): void {
    if (this.#started) return;
    this.#started = true;
    this.#stopped = false;
    this.#unsubscribe = this.#options.transport.subscribe?.(() => void this.runOnce()) ?? null;
    void this.runOnce();
  }

  /** A pass under way runs to its end; `settled` tells when. */
  stop(): void {
    this.#started = false;
    this.#rerun = false;
    this.#stopped = true;
    this.#clearTimer();
    this.#unsubscribe?.();
    this.#unsubscribe = null;
  }

  async settled(): Promise<void> {
    await this.#running;
  }

  async status(): Promise<SyncStatus> {
    const { store } = this.#options;
    const [counts, turnedAway, lastSyncedAt, isSetUp] = await Promise.all([
      store.counts(),
      store.turnedAway(),
      store.getLastSyncedAt(),
      store.isSetUp(),
    ]);
    return {
      ...counts,
      turnedAway,
      online: this.#online,
      upgradeRequired: this.#upgradeRequired,
      blocked: this.#blocked,
      lastError: this.#lastError,
      lastSyncedAt,
      clockAheadMinutes: this.#online ? wrongByMinutes(this.#options.transport.clockAheadMs?.() ?? 0) : null,
      firstSync: isSetUp ? null : { steps: this.#steps.copy() },
    };
  }

  /** Brings a returning patient's earlier results here, as far as the server can be reached; answers whether it did. */
  async fetchEarlierResults(patientId: string): Promise<boolean> {
    const { store, transport } = this.#options;
    try {
      const { results } = await transport.fetchEarlierResults(patientId);
      await store.saveEarlierResults(patientId, results);
      return true;
    } catch {
      return false;
    }
  }

  async #run(): Promise<void> {
    do {
      this.#rerun = false;
      await this.#runPass();
    } while (this.#rerun && !this.#stopped);
    // In one step with the last look at `rerun`: a change committed in between would wait for the timer.
    this.#rerun = false;
    this.#running = null;
    if (this.#started) this.#schedule(this.#nextDelay());
  }

  async #runPass(): Promise<void> {
    try {
      await this.#pass.run();
      this.#failures = 0;
      this.#online = true;
      this.#upgradeRequired = false;
      this.#blocked = false;
      this.#lastError = null;
    } catch (error) {
      this.#steps.failBusyStep();
      this.#recordFailure(error);
    }
  }

  #recordFailure(error: unknown): void {
    const { lastError, online, upgradeRequired, blocked, backsOff } = passFailure(error);
    const isNews = lastError !== this.#lastError;
    this.#lastError = lastError;
    this.#online = online ?? this.#online;
    this.#upgradeRequired ||= upgradeRequired ?? false;
    this.#blocked ||= blocked ?? false;
    if (backsOff) this.#failures++;
    if (isNews) this.#tell(lastError);
  }

  #tell(code: string): void {
    try {
      this.#options.onProblem?.(code);
    } catch {
      // Whoever listens must not be able to stop the sync.
    }
  }

  #nextDelay(): number {
    if (this.#failures === 0) return this.#options.intervalMs ?? INTERVAL_MS;
    // A power, not a shift: those wrap around after 31 failures.
    return Math.min(BACKOFF_FIRST_MS * 2 ** (this.#failures - 1), BACKOFF_MAX_MS);
  }

  #schedule(ms: number): void {
    this.#clearTimer();
    const work = () => {
      this.#timer = null;
      void this.runOnce();
    };
    this.#timer = { handle: this.#scheduler.set(work, ms) };
  }

  #clearTimer(): void {
    if (this.#timer) this.#scheduler.clear(this.#timer.handle);
    this.#timer = null;
  }
}
