// Two slips of the mouse carry marked text into a box, which may be the next patient's: a drag, and on Linux a press of the wheel,
// which pastes it.
import { TEXT_BOXES } from './browser-menu.ts';

const WHEEL = 1;

const isInBox = ({ target }: Event): boolean => target instanceof Element && target.matches(TEXT_BOXES);

export function keepTextInItsBox(): void {
  const first = { capture: true };
  // Nothing in the window is meant to be dragged.
  addEventListener('dragstart', event => event.preventDefault(), first);
  // Beside a box the press may begin to scroll the page; on one it would only bring the keyboard there.
  addEventListener('mousedown', event => event.button === WHEEL && isInBox(event) && event.preventDefault(), first);
  // Pastes into the box with the keyboard, wherever it was pressed.
  addEventListener('mouseup', event => event.button === WHEEL && event.preventDefault(), first);
}
