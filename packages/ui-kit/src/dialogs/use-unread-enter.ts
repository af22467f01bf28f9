import { type KeyboardEvent, useRef } from 'react';
import { DOUBLE_CLICK_MS } from '../tables/double-click-guard.ts';

/**
 * For a question: the second of two quick presses of Enter, whose first one opened it, would answer what nobody has read. That
 * first one is known by its release, which is then the first that the question hears. The props go to the element around it.
 */
export function useUnreadEnter() {
  /** Null until a key is heard. */
  const unreadUntil = useRef<number>(null);
  return {
    onKeyUpCapture({ key, ctrlKey, timeStamp }: KeyboardEvent) {
      // Ctrl+Enter and then Enter are two keys, and both are meant.
      if (key === 'Enter' && !ctrlKey) unreadUntil.current ??= timeStamp + DOUBLE_CLICK_MS;
    },
    // Also by other means than keys.
    onInputCapture() {
      unreadUntil.current = 0;
    },
    onKeyDownCapture(event: KeyboardEvent) {
      const { key, repeat, timeStamp } = event;
      if (repeat) return;
      const isUnread = key === 'Enter' && timeStamp < (unreadUntil.current ?? 0);
      unreadUntil.current = isUnread ? timeStamp + DOUBLE_CLICK_MS : 0;
      if (!isUnread) return;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
