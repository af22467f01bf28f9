// Finds out which key was pressed, for all keyboard layouts and for programs that simulate keys.
import { isFieldChangedByTyping } from './boxes.ts';

type Key = Pick<KeyboardEvent, 'key' | 'code'>;
type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

/**
 * Returns the Latin letter of a key in lower case. For layouts with other letters, such as Malayalam, it is the letter that an
 * English keyboard has on the same key. Null if the key has no letter.
 */
export function letterOf({ key, code }: Key): string | null {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  // A letter that isn't Latin, such as a Malayalam one, is replaced by the Latin letter on the same key. Punctuation isn't
  // replaced. Otherwise, the comma of a Dvorak keyboard would become a W, because both are on the same key.
  const isOtherLetter = /^[^\0-\x7f\p{Script=Latin}]/u.test(key);
  return (isOtherLetter && /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) || null;
}

/**
 * Returns the physical key, such as "KeyP". Some programs that simulate keys don't report it. The physical key is then derived
 * from the typed character.
 */
export const physicalKeyOf = ({ key, code }: Key): string => code || (/^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key);

const isAlone = ({ ctrlKey, altKey, metaKey }: KeyPress): boolean => !ctrlKey && !altKey && !metaKey;

/** Whether the key types a letter, a digit, a symbol or a space. */
export const typesText = (event: KeyPress): boolean => event.key.length === 1 && isAlone(event);

/** Input methods (IME), and programs that simulate keys, report these names instead of the typed letter. */
const UNNAMED: ReadonlySet<string> = new Set(['Process', 'Unidentified']);

export const typesIntoBox = (event: KeyPress & Pick<KeyboardEvent, 'target'>): boolean =>
  isFieldChangedByTyping(event.target) && (typesText(event) || (UNNAMED.has(event.key) && isAlone(event)));

/** Whether the key leads to the next or previous row of a list. */
export const leadsAlong = ({ key }: Pick<KeyboardEvent, 'key'>): boolean => key === 'ArrowDown' || key === 'ArrowUp';

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']);

/**
 * True for a modifier key such as Shift, and while an input method (IME) is composing a word. Neither is a complete key press.
 */
export const isIncompletePress = ({ key, isComposing }: KeyboardEvent): boolean => MODIFIERS.has(key) || isComposing;

/** Whether one of the letters is pressed with Ctrl but without Alt. Some systems report AltGr, which types characters, as Ctrl+Alt. */
const isCtrlWith = (event: KeyboardEvent, ...letters: string[]): boolean =>
  event.ctrlKey && !event.altKey && letters.some(letter => physicalKeyOf(event) === `Key${letter}`);

/**
 * Whether the key leads to a text box: Ctrl+N to the form for a new record, Ctrl+K to the search box at the top of the window,
 * and Ctrl+G to the field for a day number.
 */
export const leadsToTextBox = (event: KeyboardEvent): boolean => isCtrlWith(event, 'N', 'K', 'G');

/** Whether the key is Ctrl+A or ⌘A, which selects the whole text of a text box. */
export const selectsAll = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey) && !event.altKey && physicalKeyOf(event) === 'KeyA';

/** Whether the key is Ctrl+L, which locks the application. */
export const isLockKey = (event: KeyboardEvent): boolean => isCtrlWith(event, 'L');

/** Whether the key is Ctrl+P or ⌘P, which saves a new invoice and prints it. */
export const isPrintKey = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey) && !event.altKey && physicalKeyOf(event) === 'KeyP';

/** Whether the key leads away from the open view: to a text box, or to the refreshed page. */
export const leadsElsewhere = (event: KeyboardEvent): boolean => leadsToTextBox(event) || physicalKeyOf(event) === 'F5';
