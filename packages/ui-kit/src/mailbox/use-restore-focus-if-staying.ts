import { type FocusEvent, useEffect, useRef } from 'react';
import { isFocusLost } from '../presses/focus-lost.ts';

/**
 * Returns the focus to the same control if the open record stays open after all. Use the returned function as the record's
 * `onFocus` handler.
 */
export function useRestoreFocusIfStaying(isLeaving: boolean) {
  const last = useRef<HTMLElement | null>(null);
  useEffect(() => {
    if (!isLeaving && isFocusLost()) last.current?.focus();
  }, [isLeaving]);
  return ({ target }: FocusEvent<HTMLElement, HTMLElement>) => {
    last.current = target;
  };
}
