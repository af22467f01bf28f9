import { type KeyboardEvent, type MouseEvent, type PointerEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { drop, ignorePressAndTypingUntilNoticeClosed, LOOKS_UP_MS, UNSEEN_MS } from '../presses/notice.ts';
import { ignoreTypingAfterNothingOpened } from '../presses/openings.ts';
import { typesText } from '../presses/which-key.ts';
import type { Moved } from './use-stable-rows.ts';

/**
 * Ignores clicks that hit the wrong row because the rows have moved. Also ignores clicks, Enter and typed text on the rows in
 * `done`, whose work is done.
 */
export function useIgnoreMistakenRowInput(moved: RefObject<Moved>, done: readonly string[]) {
  const turnedAt = useTurnedAt(done);
  const forgetPointed = () => {
    moved.current.pointed = null;
  };
  return {
    onPointerMoveCapture: forgetPointed,
    // A click is ignored if another row has moved under the pointer. If the user has scrolled since then, they have looked at the
    // list again, so the click counts.
    onWheelCapture: forgetPointed,
    onPointerDownCapture({ target, button, pointerType, nativeEvent }: PointerEvent) {
      if (button !== 0) return;
      const id = doneRowAt(target);
      const { at, pointed } = moved.current;
      forgetPointed();
      // If another row was under the pointer before the rows moved, the click was probably meant for that row. Taps aren't
      // checked, because a finger doesn't rest on the screen.
      const isOther = pointed !== null && pointerType !== 'touch' && !(target instanceof Node && pointed.contains(target));
      const changedAt = Math.max(at, turnedAt.current.get(id) ?? Number.NEGATIVE_INFINITY);
      if (isOther || nativeEvent.timeStamp - changedAt < UNSEEN_MS) ignorePressAndTypingUntilNoticeClosed(nativeEvent);
      else if (id !== undefined) {
        drop(nativeEvent);
        ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
      }
    },
    onClickCapture({ target, detail, nativeEvent }: MouseEvent) {
      // `detail` is 0 if the click came from a key or a screen reader, not from a pointer.
      if (detail === 0 && doneRowAt(target) !== undefined) ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    },
    onKeyDownCapture({ target, nativeEvent }: KeyboardEvent) {
      if ((nativeEvent.key === 'Enter' || typesText(nativeEvent)) && doneRowAt(target) !== undefined)
        ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    },
  };
}

const doneRowAt = (target: EventTarget): string | undefined =>
  target instanceof Element
    ? target.closest('li')?.querySelector<HTMLElement>('[data-row][aria-disabled]')?.dataset.row
    : undefined;

/** Returns the time at which each finished row was first seen as finished, by the row's id. */
function useTurnedAt(done: readonly string[]): RefObject<ReadonlyMap<string | undefined, number>> {
  const turnedAt = useRef<ReadonlyMap<string | undefined, number>>(new Map());
  useLayoutEffect(() => {
    const now = performance.now();
    turnedAt.current = new Map(done.map(id => [id, turnedAt.current.get(id) ?? now]));
  });
  return turnedAt;
}
