import type { KeyboardEvent, MouseEvent, PointerEvent, RefObject } from 'react';
import { ignorePressAndTypingUntilNoticeClosed, UNSEEN_MS } from '../presses/notice.ts';
import { typesText } from '../presses/which-key.ts';
import type { Moved } from './use-stable-rows.ts';

/**
 * Ignores clicks that hit the wrong row because the rows have moved. Also ignores clicks, Enter and typed text on rows whose work
 * is done.
 */
export function ignoreMistakenRowInput(moved: RefObject<Moved>) {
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
      const { at, pointed } = moved.current;
      forgetPointed();
      // If another row was under the pointer before the rows moved, the click was probably meant for that row. Taps aren't
      // checked, because a finger doesn't rest on the screen.
      const isOther = pointed !== null && pointerType !== 'touch' && !(target instanceof Node && pointed.contains(target));
      if (isOther || nativeEvent.timeStamp - at < UNSEEN_MS || isOnDoneRow(target))
        ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    },
    onClickCapture({ target, detail, nativeEvent }: MouseEvent) {
      // `detail` is 0 if the click came from a key or a screen reader, not from a pointer.
      if (detail === 0 && isOnDoneRow(target)) ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    },
    onKeyDownCapture({ target, nativeEvent }: KeyboardEvent) {
      if ((nativeEvent.key === 'Enter' || typesText(nativeEvent)) && isOnDoneRow(target))
        ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    },
  };
}

const isOnDoneRow = (target: EventTarget): boolean =>
  target instanceof Element && Boolean(target.closest('li')?.querySelector('[data-row][aria-disabled]'));
