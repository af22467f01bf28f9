import { allowTypingOnceSeen, ignoreTypingAfterNothingOpened, LOOKS_UP_MS } from '@orvane/ui-kit';
import type { FocusEvent, KeyboardEvent } from 'react';
import { ignoreKeyMeantElsewhere } from '../entry/blind-typing.ts';
import type { EvaluatedEntry } from '../entry/entry-model.ts';
import { entryFieldOf, type Way } from '../entry/entry-stops.ts';
import type { Entry } from '../entry/use-entry.ts';
import { endTypingIfFieldLeft } from '../entry/use-entry-keys.ts';
import type { ValueControl } from '../entry/use-value-typing.ts';
import { handleOverrideKeys } from '../entry/value-keys.ts';
import type { Direction } from './run-cursor.ts';

export type MoveInRun = (from: ValueControl, direction: Direction, way: Way) => boolean;

/** Where a key moves the focus. `way` says at which kinds of cells the focus may stop. */
export type Step = { way: Way; to: Direction; withShift: Direction };

const STEPS: Readonly<Partial<Record<string, Step>>> = {
  Enter: { way: 'enter', to: 'down', withShift: 'up' },
  Tab: { way: 'enter', to: 'next', withShift: 'previous' },
  ArrowDown: { way: 'rows', to: 'down', withShift: 'down' },
  ArrowUp: { way: 'rows', to: 'up', withShift: 'up' },
  ArrowRight: { way: 'rows', to: 'right', withShift: 'right' },
  ArrowLeft: { way: 'rows', to: 'left', withShift: 'left' },
};

type RunKeys = {
  entry: Entry;
  editable: boolean;
  isDoubtful: (value: EvaluatedEntry) => boolean;
  move: MoveInRun;
  /**
   * Asks the user whether a value far outside its range is right, before the focus leaves it. `step` says where the focus would
   * move.
   */
  onDoubt: (value: EvaluatedEntry, step: Step) => void;
};

/**
 * Handles the keys in the value fields of one patient's row. An invalid or doubtful value keeps the focus, unless Shift is
 * pressed.
 */
export function useRunKeys({ entry, editable, isDoubtful, move, onDoubt }: RunKeys) {
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const field = entryFieldOf(event.target);
    const value = entry.evaluated.get(field?.dataset.code ?? '');
    if (!field || !value || event.altKey || event.nativeEvent.isComposing) return;
    if (ignoreKeyMeantElsewhere(event.nativeEvent)) return;
    if (event.ctrlKey || event.metaKey) return;
    const step = STEPS[event.key];
    if (!step) {
      if (editable) handleOverrideKeys(event, entry, value);
      return;
    }

    const isHeld = !event.shiftKey && field.dataset.stop !== 'locked';
    if (isHeld && value.problem) {
      if (movesInText(event, field)) return;
      event.preventDefault();
      ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    } else if (isHeld && isDoubtful(value)) {
      event.preventDefault();
      ignoreTypingAfterNothingOpened();
      onDoubt(value, step);
    } else {
      if (!value.problem) allowTypingOnceSeen(event.nativeEvent);
      const hasMoved = move(field, event.shiftKey ? step.withShift : step.to, step.way);
      // Tab isn't handled here if there is no further value, and leaves the grid as usual.
      if (hasMoved || event.key !== 'Tab') event.preventDefault();
      if (!hasMoved && step.to === 'down' && !event.shiftKey) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    }
  }
  return {
    onKeyDown,
    onBlur: (event: FocusEvent<HTMLElement>) => endTypingIfFieldLeft(entry, event),
  };
}

/** Whether ← or → can still move the cursor within the field's text. */
function movesInText({ key }: Pick<KeyboardEvent, 'key'>, { value, selectionEnd }: ValueControl): boolean {
  const at = selectionEnd ?? 0;
  return (key === 'ArrowLeft' && at > 0) || (key === 'ArrowRight' && at < value.length);
}
