import type { DirectoryLimits } from './snapshots.ts';

/** The user who runs a command, with their lab and computer. */
export interface UseCaseContext {
  labId: string;
  labComputerId: string;
  actorId: string;
}

export interface CounterContext extends UseCaseContext, DirectoryLimits {
  timeZone: string;
}

export interface LabContext extends CounterContext {
  /** A test counts as at risk once this percentage of its turnaround target has passed. */
  sloAtRiskPercent: number;
}

export interface FinanceContext extends UseCaseContext {
  permissions: readonly string[];
  timeZone: string;
}
