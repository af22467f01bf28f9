import { useLayoutEffect, useRef, useState } from 'react';

/** `quiet` draws nothing yet, `shown` the placeholder, `slow` the placeholder and the reason. */
export type LoadPhase = 'idle' | 'quiet' | 'shown' | 'slow';

const SHOWN_AFTER_MS = 300;
const SHOWN_AT_LEAST_MS = 400;
export const SLOW_AFTER_MS = 8000;

/** The one clock of every wait: a quick answer shows no placeholder, and a placeholder never just flickers by. */
export function useLoadPhase(loading: boolean): LoadPhase {
  const [phase, setPhase] = useState<LoadPhase>(loading ? 'quiet' : 'idle');
  const shownAt = useRef<number | null>(null);

  // Before the page is painted, so that an answer takes the placeholder away at once.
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

  // The draw on which `loading` turned still holds the phase of before, which would say that there are no rows.
  if (loading && phase === 'idle') return 'quiet';
  if (!loading && phase === 'quiet') return 'idle';
  return phase;
}
