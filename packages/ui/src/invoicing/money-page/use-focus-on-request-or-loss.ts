import { type RefObject, useEffect, useRef } from 'react';

type Wishes = {
  /**
   * The element that had the focus when loading began. The loaded content takes the focus only if the user hasn't moved it since.
   */
  openedFrom?: Element | null | undefined;
  /** Each increase of this number moves the focus to the element. */
  ask: number;
  /**
   * A text that must change when an action starts or ends. After each change, the hook checks whether the focus was lost, for
   * example because a button disappeared. If so, the element of the returned ref gets the focus.
   */
  step: string;
};

/** Returns the ref of an element that gets the focus on request, or when the focused control disappears. */
export function useFocusOnRequestOrLoss<Place extends HTMLElement>({ openedFrom, ask, step }: Wishes): RefObject<Place | null> {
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
