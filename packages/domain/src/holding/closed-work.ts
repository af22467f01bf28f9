// Decides which finished work may be removed from this computer. The lab's server keeps everything, and removed work can be
// fetched again.
import type { LabTestChains } from '../laboratory/test-chains.ts';
import { testState } from '../laboratory/test-state.ts';

/** An invoice with all its records. */
export interface RecordGroup {
  /** The time of the invoice's latest record, such as a payment or a result. */
  latestAt: string;
  balanceDuePaise: number;
  refundDuePaise: number;
  /** Whether a test of the invoice is still being worked on. */
  openTest: boolean;
  /** Whether the invoice has a flag (a warning from the server) that no user has dealt with yet. */
  openFlag: boolean;
}

/**
 * Returns the time before which finished work may be removed from this computer, or null if everything must be kept. Work since
 * the last count of this computer's cash drawer (`latestOwnCountAt`) is always kept. `latestOwnCountAt` is "never" before the
 * first count, and null if the computer has no cash drawer.
 */
export function holdingCutoff(now: string, keepMonths: number | null, latestOwnCountAt: string | null = null): string | null {
  if (keepMonths === null || latestOwnCountAt === 'never') return null;
  const cutoff = new Date(now);
  // 31 March minus one month can give 3 March, because February is too short. This small difference doesn't matter here.
  cutoff.setUTCMonth(cutoff.getUTCMonth() - keepMonths);
  // The expected cash is calculated from the latest count of the drawer. So all cash records since that count must be kept.
  const counted = latestOwnCountAt === null ? cutoff : new Date(latestOwnCountAt);
  return (counted < cutoff ? counted : cutoff).toISOString();
}

export function groupKept(group: RecordGroup, cutoff: string | null): boolean {
  if (cutoff === null) return true;
  if (group.balanceDuePaise > 0 || group.refundDuePaise > 0 || group.openTest || group.openFlag) return true;
  return Date.parse(group.latestAt) >= Date.parse(cutoff);
}

/** Whether a lab test is still being worked on. This includes a test whose conflicting records wait for a user's choice. */
export function labTestOpen(chains: LabTestChains): boolean {
  if (chains.split) return true;
  const { stage } = testState(chains.events);
  return stage !== 'released' && stage !== 'not-done';
}
