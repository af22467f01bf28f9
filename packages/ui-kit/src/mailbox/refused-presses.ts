import { type KeyboardEvent, type MouseEvent, type PointerEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { noteNothingOpened } from '../presses/hear-presses.ts';
import { drop, ignorePressAndTyping, LOOKS_UP_MS, UNSEEN_MS } from '../presses/notice.ts';
import { typesText } from '../presses/which-key.ts';
import type { Moved } from './use-stable-row-order.ts';

/**
 * Ignores clicks that were meant for another row, because the rows have just moved. Also ignores clicks, Enter and typed text on
 * the rows in `done`, whose work is done.
 */
export function useIgnoreClicksOnMovedRows(moved: RefObject<Moved>, done: readonly string[]) {
  const turnedAt = useTurnedAt(done);
  const forgetPointed = () => {
    moved.current.pointed = null;
  };
  return {
    onPointerMoveCapture: forgetPointed,
    // After turning the mouse wheel, the user looks at the list again. So the next click is meant for the row that is now under
    // the pointer.
    onWheelCapture: forgetPointed,
    onPointerDownCapture({ target, button, pointerType, nativeEvent }: PointerEvent) {
      if (button !== 0) return;
      const id = doneRowAt(target);
      const { at, pointed } = moved.current;
      forgetPointed();
      // A row can move under a resting mouse pointer, but not under a finger. So this check leaves out taps.
      const isOther = pointed !== null && pointerType !== 'touch' && !(target instanceof Node && pointed.contains(target));
      const changedAt = Math.max(at, turnedAt.current.get(id) ?? Number.NEGATIVE_INFINITY);
      if (isOther || nativeEvent.timeStamp - changedAt < UNSEEN_MS) ignorePressAndTyping(nativeEvent);
      else if (id !== undefined) {
        drop(nativeEvent);
        noteNothingOpened(LOOKS_UP_MS);
      }
    },
    onClickCapture({ target, detail, nativeEvent }: MouseEvent) {
      // `detail` is 0 if the click came from a key or a screen reader, not from a pointer.
      if (detail === 0 && doneRowAt(target) !== undefined) ignorePressAndTyping(nativeEvent);
    },
    onKeyDownCapture({ target, nativeEvent }: KeyboardEvent) {
      if ((nativeEvent.key === 'Enter' || typesText(nativeEvent)) && doneRowAt(target) !== undefined)
        ignorePressAndTyping(nativeEvent);
    },
  };
}

const doneRowAt = (target: EventTarget): string | undefined =>
  target instanceof Element
    ? target.closest('li')?.querySelector<HTMLElement>('[data-row][aria-disabled]')?.dataset.row
    : undefined;

/** Returns when each finished row was first seen as finished, by the row's id. */
function useTurnedAt(done: readonly string[]): RefObject<ReadonlyMap<string | undefined, number>> {
  const turnedAt = useRef<ReadonlyMap<string | undefined, number>>(new Map());
  useLayoutEffect(() => {
    const now = performance.now();
    turnedAt.current = new Map(done.map(id => [id, turnedAt.current.get(id) ?? now]));
  });
  return turnedAt;
}
