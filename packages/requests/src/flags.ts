import type { Flag, FlaggedRecord } from '@orvane/application';
import { request, withoutPayload } from './request.ts';

export const flags = {
  listFlags: request('flags:listFlags', withoutPayload).answers<Flag[]>(),
  flagsForRecord: request('flags:flagsForRecord', (aggregateType: string, aggregateId: string) => ({
    aggregateType,
    aggregateId,
  })).answers<Flag[]>(),
  /**
   * The records that have flags, by flag id. A flag is a notice that a record broke a rule. Records that aren't on this computer
   * are missing.
   */
  flagRecords: request('flags:flagRecords', withoutPayload).answers<Record<string, FlaggedRecord>>(),
  /**
   * Marks a flag (a notice that a record broke a rule) as dealt with, and returns the flag. Returns undefined if only the lab's
   * server has the flag.
   */
  settleFlag: request('flags:settleFlag', (flagId: string, note: string) => ({ flagId, note })).answers<Flag | undefined>(),
};
