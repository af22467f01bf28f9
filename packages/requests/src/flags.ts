import type { Flag, FlaggedRecord } from '@orvane/application';
import { request, withoutPayload } from './request.ts';

export const flags = {
  listFlags: request('flags:listFlags', withoutPayload).answers<Flag[]>(),
  flagsForRecord: request('flags:flagsForRecord', (aggregateType: string, aggregateId: string) => ({
    aggregateType,
    aggregateId,
  })).answers<Flag[]>(),
  /** The records that flags are about, by flag id. Records that aren't on this computer are missing. */
  flagRecords: request('flags:flagRecords', withoutPayload).answers<Record<string, FlaggedRecord>>(),
  /** Returns the settled flag, or undefined if the flag exists only on the lab's server. */
  settleFlag: request('flags:settleFlag', (flagId: string, note: string) => ({ flagId, note })).answers<Flag | undefined>(),
};
