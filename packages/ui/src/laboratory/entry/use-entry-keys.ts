import { allowTypingOnceSeen, ignoreTypingAfterNothingOpened, LOOKS_UP_MS } from '@orvane/ui-kit';
import type { FocusEvent, KeyboardEvent } from 'react';
import { ignoreKeyMeantElsewhere } from './blind-typing.ts';
import type { EvaluatedEntry } from './entry-model.ts';
import { entryFieldOf, type Way } from './entry-stops.ts';
import type { Entry } from './use-entry.ts';
import type { ValueControl } from './use-value-typing.ts';
import { handleOverrideKeys } from './value-keys.ts';

/** Moves the focus from one field to the next or previous one. Returns whether the focus moved. */
export type MoveCursor = (from: ValueControl, by: 1 | -1, way: Way) => boolean;

type EntryKeys = {
  entry: Entry;
  editable: boolean;
  isDoubtful: (value: EvaluatedEntry) => boolean;
  move: MoveCursor;
  /** Asks the user to confirm a doubtful value before the focus leaves it. `way` tells which key was pressed: Enter or Tab. */
  onDoubt: (value: EvaluatedEntry, way: Way) => void;
  onSubmit: () => void;
};

/**
 * Handles key presses in a test's table of values. They move the focus, mark a value as high, low or normal, override calculated
 * values, and submit the test.
 */
export function useEntryKeys({ entry, editable, isDoubtful, move, onDoubt, onSubmit }: EntryKeys) {
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      entry.endTyping();
      onSubmit();
      return;
    }
    const field = entryFieldOf(event.target);
    if (!field || event.altKey || event.nativeEvent.isComposing) return;
    if (ignoreKeyMeantElsewhere(event.nativeEvent)) return;
    const value = entry.evaluated.get(field.dataset.code ?? '');
    const step = stepOf(event, field);
    if (!step) {
      if (editable && value) handleOverrideKeys(event, entry, value);
      return;
    }

    const { way, by } = step;
    const isLocked = field.dataset.stop === 'locked';
    const goesOn = by === 1 || way === 'rows';
    if (value?.problem && goesOn && !isLocked) {
      event.preventDefault();
      ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    } else if (value && isDoubtful(value) && by === 1 && way !== 'rows' && !isLocked) {
      event.preventDefault();
      ignoreTypingAfterNothingOpened();
      onDoubt(value, way);
    } else {
      entry.endTyping();
      if (!value?.problem) allowTypingOnceSeen(event.nativeEvent);
      if (move(field, by, way)) return event.preventDefault();
      // There is no further field. For Tab, `tabToRemarks` or the browser moves the focus on. The other keys leave the focus where
      // it is.
      if (way === 'tab') return;
      event.preventDefault();
      if (by === 1) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    }
  }

  return {
    onKeyDown,
    onBlur: (event: FocusEvent<HTMLElement>) => endTypingIfFieldLeft(entry, event),
  };
}

/**
 * Call this on every blur event of a test's values. The user is still typing a value while being asked whether it is right, or
 * while another window has the focus.
 */
export function endTypingIfFieldLeft(
  entry: Pick<Entry, 'typing' | 'endTyping'>,
  { target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>,
): void {
  // If the user switches to another window, the field stays the active element. It has the focus again when the user returns, so
  // typing hasn't ended.
  if (document.activeElement === target) return;
  // If the focus moves to another test, `next` must be null. That test may have a parameter with the same code, so its field
  // could be mistaken for the one being edited.
  const next = currentTarget.contains(relatedTarget) ? relatedTarget : null;
  const isAsked = next?.closest('[role="alert"]');
  const isBack = next && entryFieldOf(next)?.dataset.code === entry.typing;
  if (!isAsked && !isBack) entry.endTyping();
}

/** Returns where a key moves the focus, or null if the focus stays. In a box with several lines, only Tab moves the focus. */
function stepOf({ key, shiftKey }: KeyboardEvent, field: ValueControl): { way: Way; by: 1 | -1 } | null {
  const by = shiftKey ? -1 : 1;
  if (key === 'Tab') return { way: 'tab', by };
  if (field instanceof HTMLTextAreaElement) return null;
  if (key === 'Enter') return { way: 'enter', by };
  if (key === 'ArrowDown') return { way: 'rows', by: 1 };
  return key === 'ArrowUp' ? { way: 'rows', by: -1 } : null;
}
