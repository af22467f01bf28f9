import { useCallback, useEffect, useRef } from 'react';
import { LOOKS_UP_MS, typesText } from './blind-typing.ts';

const takesTyping = (element: EventTarget | null): boolean =>
  (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) && !element.readOnly;

/**
 * Brings the cursor to the next field once that is there. Whoever types on meanwhile would lose the beginning of a value and
 * find the rest of it in the field, so it waits for the keys to rest; and it never takes the cursor out of a field where the
 * person has put it since.
 */
export function useCursorAsk() {
  const asked = useRef<{ from: Element | null } | null>(null);
  const astrayAt = useRef(Number.NEGATIVE_INFINITY);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  useEffect(() => {
    const noteStray = (event: KeyboardEvent) => {
      if (typesText(event) && (asked.current || !takesTyping(event.target))) astrayAt.current = performance.now();
    };
    window.addEventListener('keydown', noteStray, true);
    return () => {
      window.removeEventListener('keydown', noteStray, true);
      clearTimeout(timer.current);
    };
  }, []);

  /** `from` is the field that the cursor may be taken out of: that of a search, say, which opened the screen. */
  const askForCursor = useCallback((from: Element | null = null) => {
    asked.current = { from };
  }, []);

  const placeCursor = useCallback((place: () => void) => {
    clearTimeout(timer.current);
    if (!asked.current) return;
    const wait = astrayAt.current + LOOKS_UP_MS - performance.now();
    if (wait > 0) {
      timer.current = setTimeout(() => placeCursor(place), wait);
      return;
    }
    const { from } = asked.current;
    asked.current = null;
    const { activeElement } = document;
    if (activeElement === from || !takesTyping(activeElement)) place();
  }, []);

  return { askForCursor, placeCursor };
}
