import type { Clock } from '../store/index.ts';

/**
 * The steps by which a computer copies the lab's data, in order. It does so when it is new, or if its last sync was too long ago.
 */
export const FIRST_SYNC_STEPS = ['records', 'staff', 'tests', 'invoicing', 'reports'] as const;
export type FirstSyncStepId = (typeof FIRST_SYNC_STEPS)[number];

/** The steps that bring the lab's current debts, prices and invoice code. */
const NEEDED_AFTER_ABSENCE: readonly FirstSyncStepId[] = ['records', 'tests', 'invoicing'];

export interface FirstSyncStep {
  id: FirstSyncStepId;
  state: 'waiting' | 'busy' | 'done' | 'failed';
  /** How many items, such as staff members, this step has copied from the server. Null if the number is unknown. */
  count: number | null;
  /** When this step began. Null if the step isn't running. */
  busySince: string | null;
}

/** The progress of a sync. It is shown instead of the login on a new computer, and on one whose last sync was too long ago. */
export class FirstSyncSteps {
  readonly #clock: Clock;
  readonly #steps: FirstSyncStep[] = FIRST_SYNC_STEPS.map(id => ({ id, state: 'waiting', count: null, busySince: null }));

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  get allDone(): boolean {
    return this.#steps.every(({ state }) => state === 'done');
  }

  /**
   * Whether people can log in again after an absence. An old staff list or report setup doesn't keep them from it, just as in the
   * daily syncs.
   */
  get allNeededDone(): boolean {
    return this.#steps.every(({ id, state }) => state === 'done' || !NEEDED_AFTER_ABSENCE.includes(id));
  }

  copy(): FirstSyncStep[] {
    return this.#steps.map(step => ({ ...step }));
  }

  /** Resets the steps if all are done. Call this after each sync. Steps that aren't done keep their state for the next sync. */
  resetIfAllDone(): void {
    if (!this.allDone) return;
    for (const { id } of this.#steps) this.#change(id, { state: 'waiting', count: null });
  }

  beginStep(id: FirstSyncStepId): void {
    this.#change(id, { state: 'busy', busySince: this.#clock.now().toISOString() });
  }

  endStep(id: FirstSyncStepId, problem: string | null, count?: number): void {
    if (problem !== null) this.#change(id, { state: 'failed', count: null, busySince: null });
    else this.#change(id, { state: 'done', busySince: null, ...(count !== undefined && { count }) });
  }

  /** Marks a step as done. Call this if the step's data is already up to date. */
  skipStep(id: FirstSyncStepId): void {
    this.#change(id, { state: 'done', busySince: null });
  }

  /** Marks the running step as failed. If no step is running, marks the next unfinished one. Called when a sync has failed. */
  failBusyStep(): void {
    const step = this.#steps.find(({ state }) => state === 'busy') ?? this.#steps.find(({ state }) => state !== 'done');
    if (step) this.#change(step.id, { state: 'failed', count: null, busySince: null });
  }

  #change(id: FirstSyncStepId, change: Partial<FirstSyncStep>): void {
    for (const step of this.#steps) if (step.id === id) Object.assign(step, change);
  }
}
