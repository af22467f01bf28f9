import { type KeyboardEvent, type MouseEvent, type PointerEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { noteNothingOpened } from '../presses/hear-presses.ts';
import { drop, ignorePressAndTyping, LOOKS_UP_MS, UNSEEN_MS } from '../presses/notice.ts';
import { typesText } from '../presses/which-key.ts';
import type { Moved } from './use-stable-row-order.ts';

/**
 * Ignores presses in a list that were meant for another row: on a row whose work is done, right after rows have moved by themselves, or
 * where such a move has brought another row under a pointer at rest. A row that was seen to be done ignores a click without the notice.
 * `done` are the ids of the rows whose work is done.
 */
export function useIgnoreClicksOnMovedRows(moved: RefObject<Moved>, done: readonly string[]) {
  const turnedAt = useTurnedAt(done);
  const forgetPointed = () => {
    moved.current.pointed = null;
  };
  return {
    onPointerMoveCapture: forgetPointed,
    // Whoever turns it sees where the next click goes.
    onWheelCapture: forgetPointed,
    onPointerDownCapture({ target, button, pointerType, nativeEvent }: PointerEvent) {
      if (button !== 0) return;
      const id = doneRowAt(target);
      const { at, pointed } = moved.current;
      forgetPointed();
      // A finger never rests.
      const isOther = pointed !== null && pointerType !== 'touch' && !(target instanceof Node && pointed.contains(target));
      const changedAt = Math.max(at, turnedAt.current.get(id) ?? Number.NEGATIVE_INFINITY);
      if (isOther || nativeEvent.timeStamp - changedAt < UNSEEN_MS) ignorePressAndTyping(nativeEvent);
      else if (id !== undefined) {
        drop(nativeEvent);
        noteNothingOpened(LOOKS_UP_MS);
      }
    },
    onClickCapture({ target, detail, nativeEvent }: MouseEvent) {
      // Pressed by no pointer, it counts no clicks.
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

/** When each of them turned out to be done. */
function useTurnedAt(done: readonly string[]): RefObject<ReadonlyMap<string | undefined, number>> {
  const turnedAt = useRef<ReadonlyMap<string | undefined, number>>(new Map());
  useLayoutEffect(() => {
    const now = performance.now();
    turnedAt.current = new Map(done.map(id => [id, turnedAt.current.get(id) ?? now]));
  });
  return turnedAt;
}
