// Which key was pressed, whatever layout it is on and whichever program pressed it.

type Key = Pick<KeyboardEvent, 'key' | 'code'>;

/** The Latin letter that it stands for, in small: where a layout has others, as Malayalam, the one at the same place. */
export function letterOf({ key, code }: Key): string | null {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  // A sign or a name is no letter, though Dvorak has its comma where others have W.
  const isOtherLetter = /^[^\0-\x7f\p{Script=Latin}]/u.test(key);
  return (isOtherLetter && /^Key([A-Z])$/.exec(code)?.[1]?.toLowerCase()) || null;
}

/** Where it lies on the keyboard. Programs that type for people may not tell; then it is where most keyboards have it. */
export const placeOf = ({ key, code }: Key): string => code || (/^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key);
