import type { FocusEvent, KeyboardEvent } from 'react';
import { dropsBlind, holdBack, lookedUp } from './blind-typing.ts';
import type { EvaluatedEntry } from './entry-model.ts';
import { stopOf, type Way } from './entry-stops.ts';
import type { Entry } from './use-entry.ts';
import type { ValueControl } from './use-value-typing.ts';
import { changesValue } from './value-keys.ts';

/** Moves the cursor among the fields of a screen; answers whether it moved. */
export type MoveCursor = (from: ValueControl, by: 1 | -1, way: Way) => boolean;

type EntryKeys = {
  entry: Entry;
  editable: boolean;
  isDoubtful: (value: EvaluatedEntry) => boolean;
  move: MoveCursor;
  /** Asks about a value before the key leads on from it, by this way. */
  onDoubt: (value: EvaluatedEntry, way: Way) => void;
  onSubmit: () => void;
};

/** The keys of one test's table: through its values, over their marks and calculations, and out to submit it. */
export function useEntryKeys({ entry, editable, isDoubtful, move, onDoubt, onSubmit }: EntryKeys) {
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.key === 'Enter' && (event.ctrlKey || event.metaKey)) {
      event.preventDefault();
      entry.endTyping();
      onSubmit();
      return;
    }
    const field = stopOf(event.target);
    if (!field || event.altKey || event.nativeEvent.isComposing) return;
    if (dropsBlind(event.nativeEvent)) return;
    const value = entry.evaluated.get(field.dataset.code ?? '');
    const step = stepOf(event, field);
    if (!step) {
      if (editable && value) changesValue(event, entry, value);
      return;
    }

    const { way, by } = step;
    const isLocked = field.dataset.stop === 'locked';
    const goesOn = by === 1 || way === 'rows';
    if (value?.problem && goesOn && !isLocked) {
      event.preventDefault();
      holdBack();
    } else if (value && isDoubtful(value) && by === 1 && way !== 'rows' && !isLocked) {
      event.preventDefault();
      holdBack();
      onDoubt(value, way);
    } else {
      entry.endTyping();
      if (move(field, by, way)) return event.preventDefault();
      // Tab alone leads out of the entry, after its last field.
      if (way === 'tab') return;
      event.preventDefault();
      if (by === 1) holdBack();
    }
  }

  function onBlur({ target, currentTarget, relatedTarget }: FocusEvent<HTMLElement>) {
    // The window lost the keyboard, and the field has it again with the window.
    if (document.activeElement === target) return;
    // Another test of the patient may have a parameter of the same code.
    const next = currentTarget.contains(relatedTarget) ? relatedTarget : null;
    const isAsked = next?.closest('[role="alert"]');
    const isBack = next && stopOf(next)?.dataset.code === entry.typing;
    if (!isAsked && !isBack) entry.endTyping();
  }
  return { onKeyDown, onBlur, onPointerDown: lookedUp };
}

/** Where a key leads from a field. In a box of several lines Enter and the arrows stay in the text. */
function stepOf({ key, shiftKey }: KeyboardEvent, field: ValueControl): { way: Way; by: 1 | -1 } | null {
  const by = shiftKey ? -1 : 1;
  if (key === 'Tab') return { way: 'tab', by };
  if (field instanceof HTMLTextAreaElement) return null;
  if (key === 'Enter') return { way: 'enter', by };
  if (key === 'ArrowDown') return { way: 'rows', by: 1 };
  return key === 'ArrowUp' ? { way: 'rows', by: -1 } : null;
}
