import { awaitOpening, endOpening } from '@orvane/ui-kit';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useFocusRequestEndedByTyping } from '../../keys/is-typing.ts';
import { lookedUp } from './blind-typing.ts';

const isInUse = (element: Element | null): boolean =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement
    ? !element.readOnly
    : element !== null && element.closest('[role=menu]') !== null;

/**
 * Brings the cursor to the next field once that is there, and to it what was typed meanwhile on opening. It never takes the cursor
 * out of a field or a menu where the person has put it since.
 */
export function useCursorAsk(isOpening: boolean) {
  const asked = useRef<{ from: Element | null } | null>(null);
  useFocusRequestEndedByTyping(asked);
  useLayoutEffect(() => {
    if (isOpening) awaitOpening('[data-stop]');
  }, [isOpening]);
  // Later than the cursor is placed with what was read.
  useEffect(() => {
    if (!isOpening) endOpening();
  }, [isOpening]);
  // Else the value that the cursor was held back in would keep its screen, and whose it was, in memory.
  useEffect(() => lookedUp, []);

  /** `from` is the field that the cursor may be taken out of: that of a search, say, which opened the screen. */
  const askForCursor = useCallback((from: Element | null = null) => {
    asked.current = { from };
  }, []);

  const placeCursor = useCallback((place: () => void) => {
    if (!asked.current) return;
    const { from } = asked.current;
    asked.current = null;
    const { activeElement } = document;
    if (activeElement !== from && isInUse(activeElement)) return;
    lookedUp();
    place();
  }, []);

  return { askForCursor, placeCursor };
}
