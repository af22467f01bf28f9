import { type KeyboardEvent, type MouseEvent, type RefObject, useRef } from 'react';
import { typesText } from '../presses/hear-presses.ts';
import { dropUnseen, UNSEEN_MS } from '../presses/missed.ts';

/**
 * For the list around the rows. Whoever presses one whose work is done, or clicks just after rows have moved by themselves, means what
 * stood there before.
 */
export function useRefusedPresses(movedAt: RefObject<number>) {
  const refusesClick = useRef(false);
  return {
    onMouseDownCapture(event: MouseEvent) {
      refusesClick.current = isOnDone(event.target) || event.timeStamp - movedAt.current < UNSEEN_MS;
      // The keyboard stays where it is.
      if (refusesClick.current) event.preventDefault();
    },
    onClickCapture({ target, detail, nativeEvent }: MouseEvent) {
      // Pressed by no pointer, it counts no clicks.
      if (detail === 0 ? isOnDone(target) : refusesClick.current) dropUnseen(nativeEvent);
    },
    onKeyDownCapture({ target, nativeEvent }: KeyboardEvent) {
      if ((nativeEvent.key === 'Enter' || typesText(nativeEvent)) && isOnDone(target)) dropUnseen(nativeEvent);
    },
  };
}

const isOnDone = (target: EventTarget): boolean =>
  target instanceof Element && target.closest('li')?.querySelector('[data-row][aria-disabled]') != null;
