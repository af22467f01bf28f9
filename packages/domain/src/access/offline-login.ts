// Decides whether a person may work on this computer while the lab's server cannot be reached.
import { DAY_MS } from '../calendar/days.ts';

export interface OfflineLoginInput {
  /**
   * The last online login of this user on this computer. If the clocks of computer and server differ, the earlier time counts.
   */
  lastOnlineLoginAt: string;
  /** The latest time known to this computer, used to notice a clock that was set back. Empty if no time is stored. */
  latestSeenAt: string;
  /** The current time by the computer's own clock. */
  now: string;
  /** Users may work offline for this many days after their last online login. */
  windowDays: number;
}

export type OfflineLoginDecision = { allowed: true } | { allowed: false; reason: 'clock-behind' | 'window-expired' };

const CLOCK_ALLOWANCE_MS = 10 * 60_000;

export function offlineLoginDecision(input: OfflineLoginInput): OfflineLoginDecision {
  const lastOnline = Date.parse(input.lastOnlineLoginAt);
  const latestSeen = Date.parse(input.latestSeenAt);
  const now = Date.parse(input.now);
  if ([lastOnline, latestSeen, now].some(Number.isNaN)) return { allowed: false, reason: 'window-expired' };
  // Without this check, users could set the clock back again and again, and work offline without end.
  if (latestSeen - now > CLOCK_ALLOWANCE_MS) return { allowed: false, reason: 'clock-behind' };

  const sinceLogin = Math.max(now, latestSeen) - lastOnline;
  const withinWindow = sinceLogin >= 0 && sinceLogin <= input.windowDays * DAY_MS;
  return withinWindow ? { allowed: true } : { allowed: false, reason: 'window-expired' };
}
