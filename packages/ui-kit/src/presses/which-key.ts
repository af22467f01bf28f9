// Which key was pressed, whatever the keyboard's layout and whichever program pressed it.
import { isTypingField } from './boxes.ts';

type Key = Pick<KeyboardEvent, 'key' | 'code'>;
type KeyPress = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

/** The Latin letter of a key, in lower case. On other layouts, such as Malayalam, the letter at the same place. */
export function letterOf({ key, code }: Key): string | null {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  // A sign or a name is no letter, though Dvorak has its comma where others have W.
  const isOtherLetter = /^[^\0-\x7f\p{Script=Latin}]/u.test(key);
  return (isOtherLetter && /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) || null;
}

/** The place of a key on the keyboard. Programs that type for people may not tell it: then its usual place. */
export const physicalKeyOf = ({ key, code }: Key): string => code || (/^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key);

const isAlone = ({ ctrlKey, altKey, metaKey }: KeyPress): boolean => !ctrlKey && !altKey && !metaKey;

/** A letter, a digit, a sign or a space. */
export const typesText = (event: KeyPress): boolean => event.key.length === 1 && isAlone(event);

/** Input methods, and programs that type for people, send these names in place of a letter. */
const UNNAMED: ReadonlySet<string> = new Set(['Process', 'Unidentified']);

export const typesIntoBox = (event: KeyPress & Pick<KeyboardEvent, 'target'>): boolean =>
  isTypingField(event.target) && (typesText(event) || (UNNAMED.has(event.key) && isAlone(event)));

/** To the next or previous row of a list. */
export const leadsAlong = ({ key }: Pick<KeyboardEvent, 'key'>): boolean => key === 'ArrowDown' || key === 'ArrowUp';

const MODIFIERS: ReadonlySet<string> = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Dead']);

/** A key that is held beside another one, or a letter of a word that an input method composes. */
export const isPartOfPress = ({ key, isComposing }: KeyboardEvent): boolean => MODIFIERS.has(key) || isComposing;

/** Ctrl+L locks the window, whatever else is going on. */
export const isLockKey = (event: KeyboardEvent): boolean => event.ctrlKey && physicalKeyOf(event) === 'KeyL';
