// Finds a test's cost at one source. A source is equipment of this lab or an outside lab.
import type { TestSourceRateLine } from '@orvane/contracts';
import { currentLabDay } from '../../reading/lab-time-zone.ts';

type Dated = Pick<TestSourceRateLine, 'sourceId' | 'fromDay'>;

/**
 * Returns a test's cost at the machine or outside lab `sourceId` on the day `today`. If no cost applies yet, returns the earliest
 * future cost.
 */
export function currentRate<Line extends Dated>(lines: readonly Line[], sourceId: string, today: string): Line | undefined {
  const ofSource = lines
    .filter(line => line.sourceId === sourceId)
    .sort((a, b) => (a.fromDay < b.fromDay ? -1 : Number(a.fromDay > b.fromDay)));
  return ofSource.findLast(({ fromDay }) => fromDay <= today) ?? ofSource[0];
}

/**
 * What the test costs today on this equipment or at this outside lab, in paise. If only a future cost is recorded, returns that
 * cost; null if no cost is recorded.
 */
export const currentOrNextCostPaise = (lines: readonly TestSourceRateLine[], sourceId: string): number | null =>
  currentRate(lines, sourceId, currentLabDay())?.costPaise ?? null;
