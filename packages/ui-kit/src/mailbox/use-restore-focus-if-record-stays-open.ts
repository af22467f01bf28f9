import { type FocusEvent, useEffect, useRef } from 'react';
import { isFocusLost } from '../presses/focus-lost.ts';

/**
 * If the open record couldn't be left, for example because saving failed, the control that had the focus before gets it back. Use
 * the returned function as the record's `onFocus` handler.
 */
export function useRestoreFocusIfRecordStaysOpen(isLeaving: boolean) {
  const last = useRef<HTMLElement | null>(null);
  useEffect(() => {
    if (!isLeaving && isFocusLost()) last.current?.focus();
  }, [isLeaving]);
  return ({ target }: FocusEvent<HTMLElement, HTMLElement>) => {
    last.current = target;
  };
}
