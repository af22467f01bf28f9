import type { LabTestRecord } from '@orvane/application';
import { count } from '../words/count.ts';
import { isBlank } from './entry/entry-model.ts';

type Value = { code: string; value: string };

/**
 * Returns the codes of values that were submitted and then deleted, for example to measure them again. Values that were empty from
 * the start aren't included. Perhaps the lab never fills them in, and the user was asked about them before submitting the test.
 */
export function findDeletedValues(records: readonly LabTestRecord[], current: readonly Value[]): ReadonlySet<string> {
  const deleted = new Set<string>();
  let saved: readonly Value[] = [];
  for (const record of records) {
    if (record.type === 'LabTestResultsSaved') saved = record.results;
    if (record.type === 'LabTestSubmitted') for (const value of saved) if (!isBlank(value)) deleted.add(value.code);
    if (record.type === 'LabTestSampleRejected') {
      saved = [];
      deleted.clear();
    }
  }
  for (const value of current) if (!isBlank(value)) deleted.delete(value.code);
  return deleted;
}

export const deletedValuesText = (deleted: number): string => `${count(deleted, 'value', 'values')} deleted`;
