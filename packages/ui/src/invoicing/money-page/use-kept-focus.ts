import { type RefObject, useEffect, useRef } from 'react';

type Wishes = {
  /** What had the focus while the place was still being read: whoever moved on since keeps it. */
  openedFrom?: Element | null | undefined;
  /** Each one above 0 asks for the focus. */
  ask: number;
  /** Names what is under way; when it ends, the control that had the focus may be gone. */
  step: string;
};

/** Keeps the keys alive: the place takes the focus when asked to, and whenever a step has left it nowhere. */
export function useKeptFocus<Place extends HTMLElement>({ openedFrom, ask, step }: Wishes): RefObject<Place | null> {
  const place = useRef<Place>(null);
  const seen = useRef<{ ask: number; step: string }>(null);

  useEffect(() => {
    const before = seen.current;
    seen.current = { ask, step };
    const focused = document.activeElement;
    const hasMovedOn = openedFrom !== undefined && focused !== openedFrom && focused !== document.body;
    const isAsked = before ? ask > before.ask : ask > 0 && !hasMovedOn;
    const isLost = before !== null && step !== before.step && focused === document.body;
    if (isAsked || isLost) place.current?.focus({ preventScroll: true });
  }, [openedFrom, ask, step]);

  return place;
}
