// Prevents selected text from being moved into a box by mistake, where it could end up in the next patient's record. This happens
// by dragging, and on Linux by clicking the mouse wheel, which pastes the selection.
import { TEXT_BOXES } from './browser-menu.ts';

const WHEEL = 1;

const isInBox = ({ target }: Event): boolean => target instanceof Element && target.matches(TEXT_BOXES);

export function preventDraggingAndWheelPaste(): void {
  const first = { capture: true };
  addEventListener('dragstart', event => event.preventDefault(), first);
  // A click with the mouse wheel on a text box would only move the focus there, so it is prevented. Elsewhere it may start
  // scrolling.
  addEventListener('mousedown', event => event.button === WHEEL && isInBox(event) && event.preventDefault(), first);
  // On Linux, the middle mouse button (the wheel) pastes the selected text when it is released. The text goes into the focused
  // box, wherever the pointer is.
  addEventListener('mouseup', event => event.button === WHEEL && event.preventDefault(), first);
}
