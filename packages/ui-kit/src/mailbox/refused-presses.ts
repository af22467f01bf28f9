import { type KeyboardEvent, type MouseEvent, type RefObject, useEffect, useRef } from 'react';
import { dropChoice, typesText } from '../presses/hear-presses.ts';
import { dropUnseen, UNSEEN_MS } from '../presses/missed.ts';

/**
 * For the list around the rows. Whoever presses one whose work is done, or clicks just after rows have moved by themselves, means what
 * stood there before. A click once a row could be seen to be done only opens nothing.
 */
export function useRefusedPresses(movedAt: RefObject<number>) {
  const refuseClick = useRef<((click: UIEvent) => void) | null>(null);
  const turnedAt = useTurnedAt();
  return {
    onMouseDownCapture(event: MouseEvent) {
      const done = doneRowAt(event.target);
      const changedAt = Math.max(movedAt.current, (done && turnedAt.current.get(done)) ?? Number.NEGATIVE_INFINITY);
      if (event.timeStamp - changedAt < UNSEEN_MS) refuseClick.current = dropUnseen;
      else refuseClick.current = done && dropChoice;
      // The keyboard stays where it is.
      if (refuseClick.current) event.preventDefault();
    },
    onClickCapture({ target, detail, nativeEvent }: MouseEvent) {
      // Pressed by no pointer, it counts no clicks.
      const refuse = detail === 0 ? doneRowAt(target) && dropUnseen : refuseClick.current;
      refuse?.(nativeEvent);
    },
    onKeyDownCapture({ target, nativeEvent }: KeyboardEvent) {
      if ((nativeEvent.key === 'Enter' || typesText(nativeEvent)) && doneRowAt(target)) dropUnseen(nativeEvent);
    },
  };
}

const doneRowAt = (target: EventTarget): Element | null =>
  (target instanceof Element && target.closest('li')?.querySelector('[data-row][aria-disabled]')) || null;

/** When each row last turned out to be done. */
function useTurnedAt(): RefObject<WeakMap<Node, number>> {
  const turnedAt = useRef(new WeakMap<Node, number>());
  useEffect(() => {
    const watch = new MutationObserver(changes => {
      for (const { target } of changes) turnedAt.current.set(target, performance.now());
    });
    watch.observe(document.body, { subtree: true, attributeFilter: ['aria-disabled'] });
    return () => watch.disconnect();
  }, []);
  return turnedAt;
}
