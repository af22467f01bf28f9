// Prevents dragging text and, on Linux, pasting it by clicking the mouse wheel. The text could get into the next patient's record
// by mistake.
import { TEXT_BOXES } from './browser-menu.ts';

const WHEEL = 1;

const isInBox = ({ target }: Event): boolean => target instanceof Element && target.matches(TEXT_BOXES);

export function preventDraggingAndWheelPaste(): void {
  const first = { capture: true };
  addEventListener('dragstart', event => event.preventDefault(), first);
  // Prevents a click with the mouse wheel from moving the focus to a text box. Elsewhere, the click isn't prevented, because
  // users can scroll with it.
  addEventListener('mousedown', event => event.button === WHEEL && isInBox(event) && event.preventDefault(), first);
  // Prevents pasting with the mouse wheel. On Linux, releasing the wheel pastes the selected text into the focused text box,
  // wherever the pointer is.
  addEventListener('mouseup', event => event.button === WHEEL && event.preventDefault(), first);
}
