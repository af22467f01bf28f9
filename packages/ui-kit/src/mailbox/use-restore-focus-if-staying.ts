import { type FocusEvent, useEffect, useRef } from 'react';
import { isFocusLost } from '../presses/focus-lost.ts';

/**
 * For the open record, which loses the focus while it waits to be closed. If the record stays open after all, this hook returns
 * the focus to the same control. The returned function is the record's `onFocus` handler.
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
