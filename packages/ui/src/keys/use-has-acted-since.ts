import { useCallback, useEffect, useRef } from 'react';

/**
 * Returns a function that tells whether the user has typed or clicked since `time`, in ms since the page was loaded. Enter doesn't
 * count, because users often press it twice out of habit.
 */
export function useHasActedSince(): (time: number) => boolean {
  const lastAct = useRef(0);
  useEffect(() => {
    const end = new AbortController();
    const note = (event: Event) => {
      if (!(event instanceof KeyboardEvent && event.key === 'Enter')) lastAct.current = event.timeStamp;
    };
    for (const press of ['keydown', 'pointerdown']) window.addEventListener(press, note, { capture: true, signal: end.signal });
    return () => end.abort();
  }, []);
  return useCallback(time => lastAct.current > time, []);
}
