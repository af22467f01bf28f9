import type { AuditDropReason } from '../audit/upload-audit.ts';
import type { AuditOutbox, Clock } from '../store/index.ts';
import { EarlierResultsFetcher } from './earlier-results.ts';
import { type FirstSyncStep, FirstSyncSteps } from './first-sync-steps.ts';
import { classifySyncError } from './problems.ts';
import { SyncPass } from './sync-pass.ts';
import type { SyncCounts, SyncStore } from './sync-store.ts';
import type { SyncTransport } from './sync-transport.ts';

const INTERVAL_MS = 30_000;
export const BACKOFF_FIRST_MS = 2_000;
export const BACKOFF_MAX_MS = 60_000;

const MINUTE_MS = 60_000;
const RECENTLY_MS = 5 * MINUTE_MS;
/** This computer's clock counts as correct if it differs from the server's by no more than this. */
const CLOCK_ALLOWANCE_MS = 10 * MINUTE_MS;
const wrongByMinutes = (aheadMs: number): number | null =>
  Math.abs(aheadMs) > CLOCK_ALLOWANCE_MS ? Math.round(aheadMs / MINUTE_MS) : null;

/** Timers that run once. Automated tests replace them. */
export interface Scheduler<Handle = unknown> {
  set(work: () => void, ms: number): Handle;
  clear(handle: Handle): void;
}

export const globalTimers: Scheduler<ReturnType<typeof setTimeout>> = {
  set: (work, ms) => setTimeout(work, ms),
  clear: handle => clearTimeout(handle),
};

export interface SyncClientOptions {
  /**
   * The store must use the transaction queue that doesn't start a sync after changes. Otherwise each sync would start the next
   * one.
   */
  store: SyncStore;
  transport: SyncTransport;
  clock: Clock;
  scheduler?: Scheduler;
  /** The time between two syncs if nothing fails. */
  intervalMs?: number;
  /** The audit events to upload. If this is missing, no audit events are uploaded. */
  audit?: AuditOutbox;
  /** Called with an error code when a problem begins, but not again while the same problem lasts. */
  onProblem?: (code: string) => void;
  onAuditDropped?: (reason: AuditDropReason, count: number) => void;
}

export interface SyncStatus extends SyncCounts {
  turnedAway: { reason: string; count: number }[];
  /** Whether the server responded in the latest sync. */
  online: boolean;
  upgradeRequired: boolean;
  blocked: boolean;
  /** The error code of the latest sync. Null if that sync succeeded. */
  lastError: string | null;
  lastSyncedAt: string | null;
  /**
   * Whether a sync has succeeded in the last five minutes. False after a start or after sleep, until everything that this computer
   * has missed has arrived.
   */
  syncedRecently: boolean;
  /**
   * How many minutes this computer's clock is ahead of the server's. Negative if it is behind, and null if the difference is
   * small or unknown.
   */
  clockAheadMinutes: number | null;
  /**
   * The progress of the first sync, or of the next one if the last sync was too long ago (`isReturning`). Nobody can log in
   * before this sync is complete. Null after that.
   */
  firstSync: { steps: FirstSyncStep[]; isReturning: boolean } | null;
}

/**
 * Syncs this computer with the lab's server every 30 seconds. Also syncs immediately after a local change, a hint from the server
 * or a user's request. After each further failure, it waits longer before it tries again. Errors are never thrown, but reported
 * in the status.
 */
export class SyncClient {
  readonly #options: SyncClientOptions;
  readonly #scheduler: Scheduler;
  readonly #steps: FirstSyncSteps;
  readonly #pass: SyncPass;
  readonly #earlierResults: EarlierResultsFetcher;
  #running: Promise<void> | null = null;
  /** True if another sync was requested while one is running. */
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
  /** The time of the last successful sync since the application started, in ms. */
  #succeededAt: number | null = null;

  constructor(options: SyncClientOptions) {
    this.#options = options;
    this.#scheduler = options.scheduler ?? globalTimers;
    this.#steps = new FirstSyncSteps(options.clock);
    this.#earlierResults = new EarlierResultsFetcher(options);
    this.#pass = new SyncPass(options, this.#steps, {
      answered: () => {
        this.#online = true;
      },
      problem: code => this.#tell(code),
    });
  }

  /** Starts a sync. If one is running, another one follows it. The promise resolves after the last sync. */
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

  /** Stops syncing. A running sync still finishes; `settled` waits for it. */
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

  /** Whether the last sync was so long ago that nobody can log in before the next one is complete. */
  isOverdue(): Promise<boolean> {
    return this.#options.store.isOverdue();
  }

  async status(): Promise<SyncStatus> {
    const { store, clock } = this.#options;
    const [counts, turnedAway, lastSyncedAt, isSetUp, isOverdue, isRetired] = await Promise.all([
      store.counts(),
      store.turnedAway(),
      store.getLastSyncedAt(),
      store.isSetUp(),
      store.isOverdue(),
      store.isRetired(),
    ]);
    const sinceSuccessMs = Math.abs(clock.now().getTime() - (this.#succeededAt ?? Number.NEGATIVE_INFINITY));
    return {
      ...counts,
      turnedAway,
      online: this.#online,
      upgradeRequired: this.#upgradeRequired,
      blocked: this.#blocked || isRetired,
      // Also while this computer is offline, because nothing can be saved on it.
      lastError: isRetired ? 'LAB_COMPUTER_RETIRED' : this.#lastError,
      lastSyncedAt,
      syncedRecently: sinceSuccessMs <= RECENTLY_MS,
      clockAheadMinutes: this.#online ? wrongByMinutes(this.#options.transport.clockAheadMs?.() ?? 0) : null,
      firstSync: isSetUp && !isOverdue ? null : { steps: this.#steps.copy(), isReturning: isSetUp },
    };
  }

  /** Returns whether the patient's earlier results were fetched and stored. Never throws. */
  fetchEarlierResults(patientId: string): Promise<boolean> {
    return this.#earlierResults.fetch(patientId);
  }

  async #run(): Promise<void> {
    do {
      this.#rerun = false;
      await this.#runPass();
    } while (this.#rerun && !this.#stopped);
    // Don't use `await` between the check of `#rerun` and these lines. A change saved in between would wait for the next timer.
    this.#rerun = false;
    this.#running = null;
    if (this.#started) this.#schedule(this.#nextDelay());
  }

  async #runPass(): Promise<void> {
    try {
      await this.#pass.run();
      this.#failures = 0;
      this.#succeededAt = this.#options.clock.now().getTime();
      this.#online = true;
      this.#upgradeRequired = false;
      this.#blocked = false;
      this.#lastError = null;
      // Isn't awaited, because the next changes must not wait for hundreds of requests.
      void this.#earlierResults.fetchMissing(() => this.#stopped);
    } catch (error) {
      this.#steps.failBusyStep();
      this.#recordFailure(error);
      // An error here, such as a full disk, changes nothing. The next failed sync tries again.
      if (this.#lastError === 'LAB_COMPUTER_RETIRED') await this.#options.store.noteRetired().catch(() => {});
    } finally {
      this.#steps.resetIfAllDone();
    }
  }

  #recordFailure(error: unknown): void {
    const { lastError, online, upgradeRequired, blocked, backsOff } = classifySyncError(error);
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
      // An error in the listener must not stop the sync.
    }
  }

  #nextDelay(): number {
    if (this.#failures === 0) return this.#options.intervalMs ?? INTERVAL_MS;
    // Multiplies instead of shifting bits, since a shift overflows after 31 failures.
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
