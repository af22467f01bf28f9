import { isOneOfNames, searchForm } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { escapeLikeWildcards } from './sql.ts';

/** SQL condition: the patient's name is one of the names in `:called`, a JSON array. */
export const HAS_WHOLE_NAME = 'search_name IN (SELECT value FROM json_each(:called))';

// LIKE alone would compare every name. The condition on the first letter uses the index.
const ALIKE = `
  SELECT DISTINCT search_name FROM json_each(:initials) CROSS JOIN patient INDEXED BY patient_search
  ON search_name BETWEEN value AND value || char(0x10FFFF) AND search_name LIKE :pattern ESCAPE '\\'`;

/**
 * Finds all stored spellings of a full name, such as "Asha Nair" and "ASHA NAIR". Then patients can be searched by exactly these
 * spellings, which is fast because an index is used.
 */
export class WholeNames {
  readonly #alike;

  constructor(db: Database) {
    this.#alike = db.prepare<[{ initials: string; pattern: string }], string>(ALIKE).pluck();
  }

  /**
   * Returns all stored names that equal the typed name, ignoring upper and lower case. The result is a JSON array for the SQL
   * condition `HAS_WHOLE_NAME`.
   */
  heldAs(typed: string): string {
    const form = searchForm(typed);
    const [initial = ''] = form;
    const alike = this.#alike.all({
      initials: JSON.stringify([...new Set([initial.toUpperCase(), initial.toLowerCase()])]),
      pattern: widenPatternOutsideAscii(escapeLikeWildcards(form)),
    });
    return JSON.stringify(alike.filter(name => isOneOfNames(typed, [name])));
  }
}

/**
 * Replaces letters such as "É" by wildcards, because LIKE ignores case only for A to Z. The pattern can then match too much, so
 * the caller must check each result.
 */
export const widenPatternOutsideAscii = (pattern: string): string =>
  pattern.replace(/[^\0-\x7F]/gu, letter => (letter.toLowerCase() === letter.toUpperCase() ? letter : '%'));
