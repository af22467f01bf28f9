import { ignorePressAndTypingUntilNoticeClosed, letterOf, typesIntoBox } from '@orvane/ui-kit';
import type { KeyboardEvent } from 'react';
import { type EvaluatedEntry, nextMark } from './entry-model.ts';
import { entryFieldOf } from './entry-stops.ts';
import type { Entry } from './use-entry.ts';
import type { ValueControl } from './use-value-typing.ts';

/** Whether the user is typing a unit after a value and a space, as in "13 mm". */
function typesUnit(field: ValueControl | null): boolean {
  return field !== null && /\S\s/.test(field.value.slice(0, field.selectionStart ?? 0));
}

/**
 * Handles F9, which switches between a calculated and a typed value, and M, which marks a number as high, low or normal. If the
 * value is a text or one of several choices, or if a unit is being typed, M only types the letter. Text typed on a calculated
 * value changes nothing, so a notice appears, and the next keys are ignored. Otherwise, Ctrl+Enter could submit the old value.
 */
export function handleOverrideKeys(
  event: KeyboardEvent,
  entry: Pick<Entry, 'openCalculated' | 'restoreCalculated' | 'overrideMark'>,
  { param: { code, resultType }, readOnly, markOverride }: EvaluatedEntry,
): void {
  if (event.ctrlKey || event.metaKey || event.altKey) return;
  // With Num Lock off, the keys 8 and . on the number pad act as ↑ and Delete. Typing "8.5" would delete the value above, so this
  // Delete key is ignored.
  if (event.code === 'NumpadDecimal' && event.key === 'Delete') {
    event.preventDefault();
    return;
  }
  const field = entryFieldOf(event.target);
  const isCalculated = resultType === 'calculated';
  const typesOver = event.key === 'F9' && isCalculated;
  const marks = letterOf(event) === 'm' && (isCalculated || resultType === 'number') && !typesUnit(field);
  if (!typesOver && !marks) {
    if (readOnly && typesIntoBox(event.nativeEvent)) ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
    return;
  }
  event.preventDefault();
  // A key that is held down repeats. The repeats are ignored, because each would change the value again, or its mark, such as
  // "high".
  if (event.repeat) return;
  if (typesOver) {
    if (readOnly) entry.openCalculated(code);
    else entry.restoreCalculated(code);
    // The next digit replaces the calculated value, wherever the user clicked into it.
    field?.select();
  } else entry.overrideMark(code, nextMark(markOverride));
}
