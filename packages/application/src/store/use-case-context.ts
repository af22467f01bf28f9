import type { DirectoryLimits } from './snapshots.ts';

/** Who asks, on which computer of which lab. */
export interface UseCaseContext {
  labId: string;
  labComputerId: string;
  actorId: string;
}

export interface CounterContext extends UseCaseContext, DirectoryLimits {
  timeZone: string;
}

export interface LabContext extends CounterContext {
  /** The share of a test's turnaround target, in per cent, from which it counts as at risk. */
  sloAtRiskPercent: number;
}

export interface FinanceContext extends UseCaseContext {
  permissions: readonly string[];
  timeZone: string;
}
