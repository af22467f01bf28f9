// Compares a lab test's turnaround time with its target. The time runs from the sample's collection to the first release of the
// results.

export interface TurnaroundClock {
  /** The collection time of the latest sample that wasn't rejected. Null if there is no such sample. */
  startedAt: string | null;
  /** When the test's results were first released, or null. Later corrections of the results don't change this time. */
  stoppedAt: string | null;
  targetMinutes: number | null;
  /** The percentage of the target time after which a test counts as at risk of being late. */
  sloAtRiskPercent: number;
  now: Date | string;
}

export type Turnaround =
  | { status: 'none'; minutesLeft: null }
  /** `minutesLeft` may have a fraction, and is below 0 when the test is late. */
  | { status: 'on-track' | 'slo-at-risk' | 'breached'; minutesLeft: number };

const MINUTE_MS = 60_000;

export function sloStatus({ startedAt, stoppedAt, targetMinutes, sloAtRiskPercent, now }: TurnaroundClock): Turnaround {
  if (startedAt === null || targetMinutes === null) return { status: 'none', minutesLeft: null };
  const elapsed = new Date(stoppedAt ?? now).getTime() - Date.parse(startedAt);
  const target = targetMinutes * MINUTE_MS;
  const minutesLeft = (target - elapsed) / MINUTE_MS;
  if (elapsed > target) return { status: 'breached', minutesLeft };
  // The percentage isn't divided by 100, because fractions such as 0.57 aren't exact. Instead, `elapsed` is multiplied by 100.
  return { status: elapsed * 100 >= target * sloAtRiskPercent ? 'slo-at-risk' : 'on-track', minutesLeft };
}
