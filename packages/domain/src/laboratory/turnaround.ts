// A test's turnaround clock: from its sample's collection to its first release, against the test's target.

export interface TurnaroundClock {
  /** When the sample in use was collected; null before that. */
  startedAt: string | null;
  /** The first release: revisions don't start the clock again. */
  stoppedAt: string | null;
  targetMinutes: number | null;
  /** The share of the target, in per cent, from which a test is at risk. */
  sloAtRiskPercent: number;
  now: Date | string;
}

export type Turnaround =
  | { status: 'none'; minutesLeft: null }
  /** Minutes with fractions, below 0 when late. */
  | { status: 'on-track' | 'slo-at-risk' | 'breached'; minutesLeft: number };

const MINUTE_MS = 60_000;

export function sloStatus({ startedAt, stoppedAt, targetMinutes, sloAtRiskPercent, now }: TurnaroundClock): Turnaround {
  if (startedAt === null || targetMinutes === null) return { status: 'none', minutesLeft: null };
  const elapsed = new Date(stoppedAt ?? now).getTime() - Date.parse(startedAt);
  const target = targetMinutes * MINUTE_MS;
  const minutesLeft = (target - elapsed) / MINUTE_MS;
  if (elapsed > target) return { status: 'breached', minutesLeft };
  // Whole numbers on both sides: a share such as 0.57 of the target has no exact form.
  return { status: elapsed * 100 >= target * sloAtRiskPercent ? 'slo-at-risk' : 'on-track', minutesLeft };
}
