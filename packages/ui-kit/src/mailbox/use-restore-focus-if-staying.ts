import { type FocusEvent, useEffect, useRef } from 'react';
import { isFocusLost } from '../presses/focus-lost.ts';

/**
 * For the open item, which takes no keys while it is to make way for another: where it stays after all, the keyboard is back where
 * it was in it. Gives what the item tells of its focus.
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
