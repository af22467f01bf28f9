// The keys that the whole window hears, told by their place on the keyboard, so that other layouts press the same ones.
import { placeOf } from '@orvane/ui-kit';

/** A letter with Ctrl and nothing else held. */
export const isCtrl = (event: KeyboardEvent, letter: string): boolean =>
  placeOf(event) === `Key${letter}` && event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;

/** F5 and Ctrl+R, also with Shift. AltGr+R, which counts as Ctrl+Alt+R, types a letter. */
export const isReloadKey = (event: KeyboardEvent): boolean =>
  placeOf(event) === 'F5' || (placeOf(event) === 'KeyR' && isWithCtrl(event));

/** Ctrl+W and Ctrl+F4, also with Shift. */
export const isCloseKey = (event: KeyboardEvent): boolean => ['KeyW', 'F4'].includes(placeOf(event)) && isWithCtrl(event);

const isWithCtrl = ({ ctrlKey, metaKey, altKey }: KeyboardEvent): boolean => (ctrlKey || metaKey) && !altKey;

/** An open dialog has the keys to itself. */
export const isDialogOpen = (): boolean => document.querySelector('dialog:modal') !== null;

/** Ctrl+K goes to the search of the top row from everywhere, inside other fields too. */
export const isFindKey = (event: KeyboardEvent): boolean => isCtrl(event, 'K') && !event.repeat && !isDialogOpen();
