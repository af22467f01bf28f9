import type { Flag, FlaggedRecord } from '@orvane/application';
import { nothing, request } from './request.ts';

export const flags = {
  listFlags: request('flags:listFlags', nothing).answers<Flag[]>(),
  flagsForRecord: request('flags:flagsForRecord', (aggregateType: string, aggregateId: string) => ({
    aggregateType,
    aggregateId,
  })).answers<Flag[]>(),
  /** By flag id; without those whose record is not held here. */
  flagRecords: request('flags:flagRecords', nothing).answers<Record<string, FlaggedRecord>>(),
  /** Nothing comes back for a flag that only the lab's server holds. */
  settleFlag: request('flags:settleFlag', (flagId: string, note: string) => ({ flagId, note })).answers<Flag | undefined>(),
};
