import type { Clock } from '../store/index.ts';

/** What a new computer copies first, in the order in which each pass goes through it. */
export const FIRST_SYNC_STEPS = ['records', 'staff', 'tests', 'invoicing', 'reports'] as const;
export type FirstSyncStepId = (typeof FIRST_SYNC_STEPS)[number];

export interface FirstSyncStep {
  id: FirstSyncStepId;
  state: 'waiting' | 'busy' | 'done' | 'failed';
  /** How much was copied, where that is counted. */
  count: number | null;
  /** Since when a busy step is busy. */
  busySince: string | null;
}

/** How each step of the sync last went, for the screen that a new computer shows in place of the login. */
export class FirstSyncSteps {
  readonly #clock: Clock;
  readonly #steps: FirstSyncStep[] = FIRST_SYNC_STEPS.map(id => ({ id, state: 'waiting', count: null, busySince: null }));

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  get allDone(): boolean {
    return this.#steps.every(({ state }) => state === 'done');
  }

  copy(): FirstSyncStep[] {
    return this.#steps.map(step => ({ ...step }));
  }

  beginStep(id: FirstSyncStepId): void {
    this.#change(id, { state: 'busy', busySince: this.#clock.now().toISOString() });
  }

  /** Without a count, a step that got through keeps the one it had. */
  endStep(id: FirstSyncStepId, problem: string | null, count?: number): void {
    if (problem !== null) this.#change(id, { state: 'failed', count: null, busySince: null });
    else this.#change(id, { state: 'done', busySince: null, ...(count !== undefined && { count }) });
  }

  /** What the step would copy is held and current. */
  skipStep(id: FirstSyncStepId): void {
    this.#change(id, { state: 'done', busySince: null });
  }

  /** After a pass that stopped: the step it was in, or would have come to next, is the one that failed. */
  failBusyStep(): void {
    const step = this.#steps.find(({ state }) => state === 'busy') ?? this.#steps.find(({ state }) => state !== 'done');
    if (step) this.#change(step.id, { state: 'failed', count: null, busySince: null });
  }

  #change(id: FirstSyncStepId, change: Partial<FirstSyncStep>): void {
    for (const step of this.#steps) if (step.id === id) Object.assign(step, change);
  }
}
