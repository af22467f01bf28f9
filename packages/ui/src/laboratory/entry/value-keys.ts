import { letterOf } from '@orvane/ui-kit';
import type { KeyboardEvent } from 'react';
import { type EvaluatedEntry, nextMark } from './entry-model.ts';
import type { Entry } from './use-entry.ts';

/**
 * F9 types over a calculated value and gives it back, M steps the mark set by hand on a number, and the number pad deletes
 * nothing. Answers whether the key was one of these; in a choice or text M is a letter like any other.
 */
export function changesValue(
  event: KeyboardEvent,
  entry: Pick<Entry, 'overrideCalculated' | 'overrideMark'>,
  { param: { code, resultType }, value, readOnly, markOverride }: EvaluatedEntry,
): boolean {
  if (event.ctrlKey || event.metaKey || event.altKey) return false;
  // With Num Lock off the number pad's 8 leads to the value above, which its point would then delete.
  if (event.code === 'NumpadDecimal' && event.key === 'Delete') {
    event.preventDefault();
    return true;
  }
  const isCalculated = resultType === 'calculated';
  const typesOver = event.key === 'F9' && isCalculated;
  const marks = letterOf(event) === 'm' && (isCalculated || resultType === 'number');
  if (!typesOver && !marks) return false;
  event.preventDefault();
  // A held key would end on any of them.
  if (event.repeat) return true;
  if (typesOver) entry.overrideCalculated(code, readOnly ? value : null);
  else entry.overrideMark(code, nextMark(markOverride));
  return true;
}
