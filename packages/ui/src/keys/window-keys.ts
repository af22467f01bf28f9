// Shortcut keys that work in the whole window. They are recognised by their position on the keyboard, so that they work with
// every keyboard layout.
import { physicalKeyOf } from '@orvane/ui-kit';

export const isCtrl = (event: KeyboardEvent, letter: string): boolean =>
  physicalKeyOf(event) === `Key${letter}` && event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;

/** True for F5 and Ctrl+R, also with Shift. False for AltGr+R, which is reported as Ctrl+Alt+R and can type a letter. */
export const isReloadKey = (event: KeyboardEvent): boolean =>
  physicalKeyOf(event) === 'F5' || (physicalKeyOf(event) === 'KeyR' && isWithCtrl(event));

/** Whether the keys close a window in browsers: Ctrl+W or Ctrl+F4, also with Shift. */
export const isCloseKey = (event: KeyboardEvent): boolean => ['KeyW', 'F4'].includes(physicalKeyOf(event)) && isWithCtrl(event);

const isWithCtrl = ({ ctrlKey, metaKey, altKey }: KeyboardEvent): boolean => (ctrlKey || metaKey) && !altKey;

/** Whether a modal dialog is open. Shortcut keys of the page don't work then. */
export const isDialogOpen = (): boolean => document.querySelector('dialog:modal') !== null;

/**
 * Whether Ctrl+K was pressed, which moves the focus to the search box at the top. It also works in text fields, but not in
 * dialogs.
 */
export const isFindKey = (event: KeyboardEvent): boolean => isCtrl(event, 'K') && !event.repeat && !isDialogOpen();
