import { noteOpeningFailed, useIgnorePressesWhile } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef } from 'react';
import { useFocusRequestEndedByTyping } from '../../keys/is-typing.ts';

const isInUse = (element: Element | null): boolean =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement
    ? !element.readOnly
    : element !== null && element.closest('[role=menu]') !== null;

/**
 * Moves the focus to a field once that field exists, unless the user has typed, chosen another field or opened a menu meanwhile.
 */
export function useFocusRequest(isOpening: boolean) {
  const asked = useRef<{ from: Element | null } | null>(null);
  useFocusRequestEndedByTyping(asked);
  useIgnorePressesWhile(isOpening);
  // Runs after the layout effect that can move the focus into the opened record. If the focus is still in the search box,
  // `noteOpeningFailed` reports that the record didn't get the focus.
  useEffect(() => {
    if (!isOpening) noteOpeningFailed();
  }, [isOpening]);

  /**
   * Lets the next call of `placeCursor` move the focus. That call does nothing if the user is in a menu or in a text field other
   * than `from`.
   */
  const askForCursor = useCallback((from: Element | null = null) => {
    asked.current = { from };
  }, []);

  const placeCursor = useCallback((place: () => void) => {
    if (!asked.current) return;
    const { from } = asked.current;
    asked.current = null;
    const { activeElement } = document;
    if (activeElement !== from && isInUse(activeElement)) return;
    place();
  }, []);

  return { askForCursor, placeCursor };
}
