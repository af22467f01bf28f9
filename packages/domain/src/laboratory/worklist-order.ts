import type { Priority } from '@orvane/contracts';

/** The order of priorities on the worklist; the lowest number comes first. */
export const RANK: Readonly<Record<Priority, number>> = { stat: 0, urgent: 1, routine: 2 };

export interface WorklistKey {
  priority: Priority;
  /** The minutes left until the test's target time; null for a test without a target. */
  minutesLeft: number | null;
  collectedAt: string;
}

/**
 * Sorts the worklist by priority, then by the time left until the test is due (late tests first). Among equals, the oldest sample
 * comes first.
 */
export function worklistCompare(a: WorklistKey, b: WorklistKey): number {
  if (a.priority !== b.priority) return RANK[a.priority] - RANK[b.priority];
  if (a.minutesLeft !== b.minutesLeft) {
    if (a.minutesLeft === null) return 1;
    if (b.minutesLeft === null) return -1;
    return a.minutesLeft - b.minutesLeft;
  }
  return Date.parse(a.collectedAt) - Date.parse(b.collectedAt);
}
