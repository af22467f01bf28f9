// Which closed work may leave this computer. The lab's server keeps everything, and what is wanted again is fetched back.
import type { LabTestChains } from '../laboratory/test-chains.ts';
import { testState } from '../laboratory/test-state.ts';

/** One invoice with all its records. */
export interface RecordGroup {
  /** The latest instant among the records. */
  latestAt: string;
  balanceDuePaise: number;
  refundDuePaise: number;
  /** A test is still being worked. */
  openTest: boolean;
  /** A flag is not settled. */
  openFlag: boolean;
}

/**
 * The instant before which closed work may be removed; null keeps everything.
 * `latestOwnCountAt` is this computer's latest drawer count, "never" for a counter not yet counted, null for no counter.
 */
export function holdingCutoff(now: string, keepMonths: number | null, latestOwnCountAt: string | null = null): string | null {
  if (keepMonths === null || latestOwnCountAt === 'never') return null;
  const cutoff = new Date(now);
  // A day that the month lacks runs on into the next one.
  cutoff.setUTCMonth(cutoff.getUTCMonth() - keepMonths);
  // The cash expected in the drawer sums all moves since the latest count, so those have to stay.
  const counted = latestOwnCountAt === null ? cutoff : new Date(latestOwnCountAt);
  return (counted < cutoff ? counted : cutoff).toISOString();
}

export function groupKept(group: RecordGroup, cutoff: string | null): boolean {
  if (cutoff === null) return true;
  if (group.balanceDuePaise > 0 || group.refundDuePaise > 0 || group.openTest || group.openFlag) return true;
  return Date.parse(group.latestAt) >= Date.parse(cutoff);
}

/** Whether a lab test is still being worked; one whose chains wait for a choice is. */
export function labTestOpen(chains: LabTestChains): boolean {
  if (chains.split) return true;
  const { stage } = testState(chains.events);
  return stage !== 'released' && stage !== 'not-done';
}
