import { nameWords, searchForm } from './search-form.ts';

const LETTER = '[\\p{L}\\p{M}\\p{N}\\u200C\\u200D]';
const GAP = '[^\\p{L}\\p{M}\\p{N}\\u200C\\u200D]';

const MALE_TITLES = ['Mr', 'Master', 'Shri'];
const FEMALE_TITLES = ['Mrs', 'Ms', 'Miss', 'Smt'];

export const TITLES: readonly string[] = [...MALE_TITLES, ...FEMALE_TITLES, 'Dr', 'Prof'];

const LEADING_TITLES = new RegExp(`^${GAP}*(?:(?:${TITLES.join('|')})${GAP}+)+(?=${LETTER})`, 'iu');

/** Removes titles before a name, such as "Mr". */
export const removeTitles = (name: string): string => name.replace(LEADING_TITLES, '');

const hasMaleTitle = startsWithOneOf(MALE_TITLES);
const hasFemaleTitle = startsWithOneOf(FEMALE_TITLES);

function startsWithOneOf(titles: readonly string[]): (name: string) => boolean {
  const pattern = new RegExp(`^${GAP}*(?:${titles.join('|')})${GAP}`, 'iu');
  return name => pattern.test(name);
}

/** The sex that the title before a name tells, such as "Mrs". Null if it tells none. */
export const sexOfTitle = (name: string): 'male' | 'female' | null =>
  hasMaleTitle(name) ? 'male' : hasFemaleTitle(name) ? 'female' : null;

/** A word as short as this may be several initials, such as "KP". */
const MAX_INITIALS = 3;

/** Returns the letters of a word that may be initials, because these can also be stored as "K.P." or "K P". Otherwise null. */
export function readInitials(word: string): string[] | null {
  const letters = [...word];
  return letters.length > 1 && letters.length <= MAX_INITIALS && /^\p{L}+$/u.test(word) ? letters : null;
}

/** Whether the typed text can match a name that is stored with other titles, or with other signs between its initials. */
export function mayBeSpelledOtherwise(typed: string): boolean {
  const bare = removeTitles(typed);
  const words = nameWords(bare);
  const hasInitials = words.length > 1 && words.some(word => [...word].length === 1 || readInitials(word));
  return /\p{L}/u.test(typed) && (bare !== typed || hasInitials);
}

/**
 * Returns a function that spells a stored name like the typed text, if they only differ in titles or in the signs between
 * initials. For "KP Deepa", it turns "Mrs K.P. Deepa Nair" into "KP Deepa Nair". Other names stay as they are. "Mrs Kiran" is
 * another name than "Mr Kiran".
 */
export function spellAsTyped(typed: string): (name: string) => string {
  if (!mayBeSpelledOtherwise(typed)) return name => name;
  const words = nameWords(removeTitles(typed));
  const spellings = words.map((word, at) => {
    const initials = readInitials(word);
    const spelling = initials ? `(?:${word}|${initials.join(`${GAP}+`)}(?!${LETTER}))` : word;
    const next = words[at + 1];
    if (next === undefined) return spelling;
    // "K P" can also be stored as "KP".
    return `${spelling}${GAP}${[...word, ...next].length === 2 ? '*' : '+'}`;
  });
  const pattern = new RegExp(`(?<!${LETTER})${spellings.join('')}(?:\\.$)?`, 'iu');
  const sex = sexOfTitle(typed);
  const isOtherSex = (name: string) => sex !== null && (sexOfTitle(name) ?? sex) !== sex;
  return name => {
    const bare = removeTitles(searchForm(name));
    return pattern.test(bare) && !isOtherSex(name) ? bare.replace(pattern, () => typed.trim()) : name;
  };
}
