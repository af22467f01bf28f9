// If the typed text is a record's complete code, name or phone number, search boxes choose this record, not one that only
// contains the text.
import { phoneSearchDigits } from './patients/phone.ts';
import { searchForm } from './patients/search-form.ts';

/** The texts by which a record can be found. A match with the first text, usually the code or name, ranks highest. */
export type Names = readonly (string | null | undefined)[];

/**
 * Converts a name to the form in which names are compared. It ignores letter case, extra spaces and different encodings of the
 * same letter.
 */
export const normaliseName = (text: string): string => searchForm(text).trim().toLowerCase();

/**
 * Returns a function that checks whether a name, code or phone number equals the typed text. Letter case and outer spaces are
 * ignored. Phone numbers are compared by their digits only.
 */
function sameAs(typed: string): (name: string) => boolean {
  const digits = phoneSearchDigits(typed);
  if (digits !== null) return name => phoneSearchDigits(name) === digits;
  const wanted = normaliseName(typed);
  return name => wanted !== '' && normaliseName(name) === wanted;
}

export function isOneOfNames(typed: string, names: Names): boolean {
  const isIt = sameAs(typed);
  return names.some(name => name && isIt(name));
}

/** Whether one of the names contains the typed text. If nothing was typed, every name matches. */
export function isPartOfName(typed: string, names: Names): boolean {
  const wanted = normaliseName(typed);
  return names.some(name => normaliseName(name ?? '').includes(wanted));
}

/** Matches a text whose last character belongs to a word. */
const ENDS_IN_WORD = /[\p{L}\p{M}\p{N}\u200C\u200D]$/u;

/** Whether the name contains the typed text at the start of a word, such as "pil" in "Anu Pillai". */
export function hasWordStart(typed: string, name: string): boolean {
  const wanted = normaliseName(typed);
  const text = normaliseName(name);
  for (let at = text.indexOf(wanted); at !== -1; at = text.indexOf(wanted, at + 1)) {
    if (!ENDS_IN_WORD.test(text.slice(0, at))) return true;
  }
  return false;
}

/**
 * Whether the names contain the typed text only inside words, such as "mini" in "Ammini". The user probably means another record.
 * False for digits, which may be any part of a phone number, and for a text that doesn't start with a letter or digit.
 */
export function isOnlyInsideWords(typed: string, names: Names): boolean {
  if (phoneSearchDigits(typed) !== null || !/^[\p{L}\p{N}]/u.test(normaliseName(typed))) return false;
  return isPartOfName(typed, names) && !names.some(name => name && hasWordStart(typed, name));
}

/**
 * Moves rows with exactly the typed name to the top, and rows that contain the text only inside a word to the end. Otherwise keeps
 * the order. A match with the first text from `namesOf`, such as a code, comes before other matches.
 */
export function sortExactNamesFirst<Row>(rows: readonly Row[], typed: string, namesOf: (row: Row) => Names): Row[] {
  const isIt = sameAs(typed);
  const ranks = Map.groupBy(rows, row => {
    const place = namesOf(row).findIndex(name => name && isIt(name));
    if (place === -1) return isOnlyInsideWords(typed, namesOf(row)) ? 'inside-word' : 'unnamed';
    return place === 0 ? 'first' : 'other';
  });
  return (['first', 'other', 'unnamed', 'inside-word'] as const).flatMap(rank => ranks.get(rank) ?? []);
}
