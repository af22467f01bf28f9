import { letterOf } from '@orvane/ui-kit';

/** The properties that React's keyboard events and the browser's own events have in common. */
type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'target' | 'ctrlKey' | 'altKey' | 'metaKey'>;

const ELSEWHERE = 'dialog, [role=dialog], [role=menu]';
// In these fields, letters don't act as shortcuts. On a checkbox, letters do act as shortcuts, because nothing can be typed
// there.
export const TEXT_BOX_SELECTOR = 'input:not([type=checkbox]), textarea, select, [contenteditable]';

/**
 * Whether a key was pressed in a dialog or menu. The page's key handlers also receive these events, because dialogs and menus are
 * children of the page's components.
 */
export const isInDialogOrMenu = ({ target }: Pick<KeyPress, 'target'>): boolean =>
  !(target instanceof Element) || target.closest(ELSEWHERE) !== null;

/** Returns the letter in lower case, or null if it can't be a shortcut, for example in a text box or dialog. */
export function singleLetterShortcutOf(event: KeyPress): string | null {
  const { target, ctrlKey, altKey, metaKey } = event;
  if (ctrlKey || altKey || metaKey || isInDialogOrMenu(event)) return null;
  return target instanceof Element && target.matches(TEXT_BOX_SELECTOR) ? null : letterOf(event);
}
