import { letterOf } from '@orvane/ui-kit';
import type { KeyboardEvent } from 'react';
import { type EvaluatedEntry, nextMark } from './entry-model.ts';
import type { Entry } from './use-entry.ts';

/**
 * Handles F9, which switches between a calculated and a typed value, and M, which changes a number's mark. Returns whether the
 * key was handled. In a choice or text, M types a letter.
 */
export function handleValueKey(
  event: KeyboardEvent,
  entry: Pick<Entry, 'overrideCalculated' | 'overrideMark'>,
  { param: { code, resultType }, value, readOnly, markOverride }: EvaluatedEntry,
): boolean {
  if (event.ctrlKey || event.metaKey || event.altKey) return false;
  // With Num Lock off, the number pad's 8 moves to the value above. Its decimal point would then delete that value.
  if (event.code === 'NumpadDecimal' && event.key === 'Delete') {
    event.preventDefault();
    return true;
  }
  const isCalculated = resultType === 'calculated';
  const typesOver = event.key === 'F9' && isCalculated;
  const marks = letterOf(event) === 'm' && (isCalculated || resultType === 'number');
  if (!typesOver && !marks) return false;
  event.preventDefault();
  // While M or F9 is held down, it repeats and would stop at a random state.
  if (event.repeat) return true;
  if (typesOver) entry.overrideCalculated(code, readOnly ? value : null);
  else entry.overrideMark(code, nextMark(markOverride));
  return true;
}
