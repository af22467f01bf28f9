import { useLayoutEffect, useRef, useState } from 'react';

/**
 * `idle` means that nothing is loading. During loading, `quiet` shows nothing yet, `shown` shows a placeholder, and `slow` also
 * shows a message.
 */
export type LoadPhase = 'idle' | 'quiet' | 'shown' | 'slow';

const SHOWN_AFTER_MS = 300;
const SHOWN_AT_LEAST_MS = 400;
export const SLOW_AFTER_MS = 8000;

/**
 * When to show a placeholder while data is loading. A fast response shows none, and a placeholder stays for at least 400 ms, so
 * that it doesn't flicker.
 */
export function useLoadPhase(loading: boolean): LoadPhase {
  const [phase, setPhase] = useState<LoadPhase>(loading ? 'quiet' : 'idle');
  const shownAt = useRef<number | null>(null);

  // A layout effect runs before the page is painted, so that the placeholder disappears as soon as the data is there.
  useLayoutEffect(() => {
    if (loading) {
      shownAt.current = null;
      setPhase('quiet');
      const show = setTimeout(() => {
        shownAt.current = performance.now();
        setPhase('shown');
      }, SHOWN_AFTER_MS);
      const slow = setTimeout(() => setPhase('slow'), SLOW_AFTER_MS);
      return () => {
        clearTimeout(show);
        clearTimeout(slow);
      };
    }
    const left = shownAt.current === null ? 0 : shownAt.current + SHOWN_AT_LEAST_MS - performance.now();
    shownAt.current = null;
    if (left <= 0) {
      setPhase('idle');
      return;
    }
    setPhase('shown');
    const hide = setTimeout(() => setPhase('idle'), left);
    return () => clearTimeout(hide);
  }, [loading]);

  // On the first render after `loading` changed, `phase` is still the old one. Without this correction an empty list would flash.
  if (loading && phase === 'idle') return 'quiet';
  if (!loading && phase === 'quiet') return 'idle';
  return phase;
}
