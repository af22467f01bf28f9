import { letterOf } from '@orvane/ui-kit';

/** As a part hears it, or as the whole window does. */
type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'target' | 'ctrlKey' | 'altKey' | 'metaKey'>;

const ELSEWHERE = 'dialog, [role=dialog], [role=menu]';
// In a tick box no letter is typed.
export const BOXES = 'input:not([type=checkbox]), textarea, select, [contenteditable]';

/** Whether a key was pressed in a question or menu over the page: their keys arrive too, though they are drawn elsewhere. */
export const isOverPage = ({ target }: Pick<KeyPress, 'target'>): boolean =>
  !(target instanceof Element) || target.closest(ELSEWHERE) !== null;

/** The letter pressed as a key of the page, in small: typed into no box, and with nothing held but Shift. */
export function letterKey(event: KeyPress): string | null {
  const { target, ctrlKey, altKey, metaKey } = event;
  if (ctrlKey || altKey || metaKey || isOverPage(event)) return null;
  return target instanceof Element && target.matches(BOXES) ? null : letterOf(event);
}
