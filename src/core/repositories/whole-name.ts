import {
  isOneOfNames,
  isPartOfName,
  mayBeSpelledOtherwise,
  nameWords,
  normaliseName,
  readInitials,
  removeTitles,
  searchForm,
  spellAsTyped,
  TITLES,
} from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { escapeLikeWildcards } from './sql.ts';

/** SQL condition: the patient's name is one of the names in `:called`, a JSON array. */
export const HAS_WHOLE_NAME = 'search_name IN (SELECT value FROM json_each(:called))';

// LIKE alone would compare every name. The condition on the first letters uses the index.
const ALIKE = `
  SELECT DISTINCT search_name FROM json_each(:beginnings) CROSS JOIN patient INDEXED BY patient_search
  ON search_name BETWEEN value AND value || char(0x10FFFF) AND search_name LIKE :pattern ESCAPE '\\'
  LIMIT :limit`;

/**
 * The limit for a title with a short text, as in "Mr A", which matches too many names. They are read in alphabetical order, so
 * the whole name comes before longer ones.
 */
const MAX_OTHER_SPELLINGS = 500;

/** What may stand before the first letter of a stored name. */
const BEFORE_NAME = [
  '',
  ...TITLES.flatMap(title => [title, title.toLowerCase(), title.toUpperCase()]).flatMap(title => [
    `${title} `,
    `${title}.`,
    `${title}. `,
  ]),
];

/**
 * Finds all stored spellings of a full name, such as "Asha Nair" and "ASHA NAIR". Then patients can be searched by exactly these
 * spellings, which is fast because an index is used.
 */
export class WholeNames {
  readonly #alike;

  constructor(db: Database) {
    this.#alike = db.prepare<[{ beginnings: string; pattern: string; limit: number }], string>(ALIKE).pluck();
  }

  /**
   * Returns all stored names that equal the typed name, ignoring upper and lower case. The result is a JSON array for the SQL
   * condition `HAS_WHOLE_NAME`.
   */
  heldAs(typed: string): string {
    const form = searchForm(typed);
    const alike = this.#alike.all({
      beginnings: JSON.stringify(initialOf(form)),
      pattern: widenPatternOutsideAscii(escapeLikeWildcards(form)),
      limit: -1,
    });
    return JSON.stringify(alike.filter(name => isOneOfNames(typed, [name])));
  }

  /**
   * Returns the stored names that begin with the typed name but have other titles, or other signs between initials. For "Mrs KP
   * Deepa", this finds "K.P. Deepa Nair".
   */
  otherSpellings(typed: string): string[] {
    if (!mayBeSpelledOtherwise(typed)) return [];
    const bare = searchForm(removeTitles(typed));
    const letters = nameWords(bare).flatMap(word => readInitials(word) ?? word);
    const alike = this.#alike.all({
      beginnings: JSON.stringify(initialOf(bare).flatMap(initial => BEFORE_NAME.map(before => before + initial))),
      pattern: widenPatternOutsideAscii(`%${letters.join('%')}%`),
      limit: MAX_OTHER_SPELLINGS,
    });
    const spell = spellAsTyped(typed);
    const wanted = normaliseName(typed);
    return alike.filter(name => !isPartOfName(typed, [name]) && normaliseName(spell(name)).startsWith(wanted));
  }
}

const initialOf = ([initial = '']: string): string[] => [...new Set([initial.toUpperCase(), initial.toLowerCase()])];

/**
 * Replaces letters such as "É" by wildcards, because LIKE ignores case only for A to Z. The pattern can then match too much, so
 * the caller must check each result.
 */
export const widenPatternOutsideAscii = (pattern: string): string =>
  pattern.replace(/[^\0-\x7F]/gu, letter => (letter.toLowerCase() === letter.toUpperCase() ? letter : '%'));
