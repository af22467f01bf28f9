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
   * Marks a flag (a warning about a record) as dealt with. If the flag is stored only on the lab's server, it is marked there,
   * and the result is undefined.
   */
  settleFlag: request('flags:settleFlag', (flagId: string, note: string) => ({ flagId, note })).answers<Flag | undefined>(),
};
