import {
  allowTypingAfterNothingOpened,
  allowTypingOnceSeen,
  ignorePressAndTypingUntilNoticeClosed,
  ignoreTypingAfterNothingOpened,
  ignoreTypingUntilNoticed,
  isIncompletePress,
  LOOKS_UP_MS,
  leadsAlong,
  UNSEEN_MS,
} from '@orvane/ui-kit';
import { type FocusEvent, type KeyboardEvent, useRef, useState } from 'react';
import type { ConfirmedValues } from './entry-check.ts';
import { entryFieldOf, focusStop } from './entry-stops.ts';
import { handleOverrideKeys } from './override-keys.ts';
import type { Entry } from './use-entry.ts';
import type { ValueControl } from './use-value-typing.ts';

/** Where a key leads from a field. */
type FocusMove = {
  /**
   * Which values the key may leave. A value is "confirmed" if it is valid, and either not doubtful or confirmed by the user. All
   * other values keep the focus.
   */
  leaves: 'any' | 'valid' | 'confirmed';
  /** Moves the focus. Returns false if there is no further field in this direction. */
  move: () => boolean;
};

/** Returns where a key leads from the field `from`, or null if the key only works within the field. */
export type FindFocusMove = (event: KeyboardEvent, from: ValueControl) => FocusMove | null;

type ValueKeys = {
  entry: Entry;
  editable: boolean;
  confirmed: ConfirmedValues;
  findFocusMove: FindFocusMove;
};

/** The keys that lead on while a column of values is typed. Users may press them without looking at the screen. */
const LEADS_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'ArrowUp']);

/**
 * Handles the keys in the fields for one test's values. They move the focus, mark a value as high, low or normal, and override
 * calculated values. An invalid value keeps the focus. If a value is far outside its range, the user is asked whether it is right.
 */
export function useValueKeys({ entry, editable, confirmed, findFocusMove }: ValueKeys) {
  /** The field whose value the user is asked about, and where the focus moves if the value is right. */
  const [asked, setAsked] = useState<{ field: ValueControl; focusMove: FocusMove } | null>(null);
  /** When the user last chose to correct a value after this question, in ms since the page was loaded. */
  const correctedAt = useRef(Number.NEGATIVE_INFINITY);
  const valueIn = ({ dataset }: ValueControl) => entry.evaluated.get(dataset.code ?? '');

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, shiftKey, nativeEvent } = event;
    const field = entryFieldOf(event.target);
    if (!field || event.altKey || isIncompletePress(nativeEvent)) return;
    // Users who press another key, for example to correct the value, know which field has the focus.
    if (!LEADS_ON.has(key)) allowTypingAfterNothingOpened();
    if (event.ctrlKey || event.metaKey) return;
    // A held Tab would skip values.
    if (key === 'Tab' && event.repeat) return event.preventDefault();
    // Right after "No, change it", an arrow key would leave the value before the user has seen that it has the focus.
    if (leadsAlong(event) && event.timeStamp - correctedAt.current < UNSEEN_MS)
      return ignorePressAndTypingUntilNoticeClosed(nativeEvent);

    const value = valueIn(field);
    const focusMove = findFocusMove(event, field);
    if (!focusMove) {
      if (editable && value) handleOverrideKeys(event, entry, value);
      return;
    }
    const leaves = field.dataset.stop === 'locked' ? 'any' : focusMove.leaves;
    if (leaves !== 'any' && value?.problem) {
      event.preventDefault();
      ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    } else if (leaves === 'confirmed' && value && confirmed.isDoubtful(value)) {
      event.preventDefault();
      ignoreTypingAfterNothingOpened();
      setAsked({ field, focusMove });
    } else {
      entry.endTyping();
      // Users who go back from an invalid value may believe that they had already left it. They would then type into the wrong field.
      if (value?.problem) ignoreTypingUntilNoticed();
      // After Enter in the last value, users may press ↑ to correct this value, because they believe that they had left it.
      else if (key !== 'ArrowUp') allowTypingOnceSeen(nativeEvent);
      const hasMoved = focusMove.move();
      // After the last value, Tab leads to the next control of the page. The other keys leave the focus where it is.
      if (hasMoved || key !== 'Tab') event.preventDefault();
      if (!hasMoved && !shiftKey && (key === 'Enter' || key === 'ArrowDown')) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    }
  }

  function confirmAsked() {
    if (!asked) return;
    const value = valueIn(asked.field);
    if (value) confirmed.confirm(value);
    entry.endTyping();
    setAsked(null);
    if (!asked.focusMove.move()) focusStop(asked.field);
  }

  function correctAsked() {
    setAsked(null);
    focusStop(asked?.field);
    correctedAt.current = performance.now();
  }

  return {
    /** The event handlers for the element that contains the fields and the question. */
    handlers: {
      onKeyDown,
      onBlur: (event: FocusEvent<HTMLElement>) => endTypingIfFieldLeft(entry, event),
      // If the focus returns to the value that the user is asked about, the question closes. The next Enter asks again.
      onFocus: ({ target }: FocusEvent<HTMLElement>) => target === asked?.field && setAsked(null),
    },
    /** The value that the user is asked about. */
    asked: asked && valueIn(asked.field),
    answers: { onConfirm: confirmAsked, onCancel: correctAsked },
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
