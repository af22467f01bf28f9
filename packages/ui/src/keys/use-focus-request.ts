import { countPresses } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useRef } from 'react';

/**
 * For moving the focus to something that may still be loading, such as the record that the user has opened. Call `requestFocus` when
 * the user opens it. Once it is there, call `endFocusRequest`, and move the focus if the result is true. It is false if there was no
 * request, or if the user has gone on meanwhile, for example by typing or clicking.
 *
 * Instead of calling `requestFocus`, a component can pass a counter as `ask`. Each increase is a request, and a decrease cancels it.
 */
export function useFocusRequest(ask?: number) {
  /** The result of `countPresses` at the time of the request. Null if no request is waiting. */
  const pressesAtRequest = useRef<number>(null);
  const requestFocus = useCallback(() => {
    pressesAtRequest.current = countPresses();
  }, []);
  const endFocusRequest = useCallback((): boolean => {
    const isStillWanted = pressesAtRequest.current === countPresses();
    pressesAtRequest.current = null;
    return isStillWanted;
  }, []);
  const lastAsk = useRef(0);
  useLayoutEffect(() => {
    if (ask === undefined) return;
    if (ask > 0 && ask >= lastAsk.current) requestFocus();
    else endFocusRequest();
    lastAsk.current = ask;
  }, [ask, requestFocus, endFocusRequest]);
  return { requestFocus, endFocusRequest };
}
