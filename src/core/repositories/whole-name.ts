import { isNamed, searchForm } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { literally } from './sql.ts';

/** A condition on a patient: they are called one of the names held alike. */
export const CALLED = 'search_name IN (SELECT value FROM json_each(:called))';

// LIKE alone would read every name; here the index leads to those with the same first letter.
const ALIKE = `
  SELECT DISTINCT search_name FROM json_each(:initials) CROSS JOIN patient INDEXED BY patient_search
  ON search_name BETWEEN value AND value || char(0x10FFFF) AND search_name LIKE :pattern ESCAPE '\\'`;

/** Finds whole names in any case, so that the index leads to whoever is called so. */
export class WholeNames {
  readonly #alike;

  constructor(db: Database) {
    this.#alike = db.prepare<[{ initials: string; pattern: string }], string>(ALIKE).pluck();
  }

  /** The typed name as it is held, in each spelling that there is: a list in JSON, for `CALLED`. */
  heldAs(typed: string): string {
    const form = searchForm(typed);
    const [initial = ''] = form;
    const alike = this.#alike.all({
      initials: JSON.stringify([...new Set([initial.toUpperCase(), initial.toLowerCase()])]),
      pattern: loosely(literally(form)),
    });
    return JSON.stringify(alike.filter(name => isNamed(typed, [name])));
  }
}

/**
 * LIKE folds the case of A to Z alone. So any other letter that has a case may stand for anything: what it finds must be compared
 * once more.
 */
export const loosely = (pattern: string): string =>
  pattern.replace(/[^\0-\x7F]/gu, letter => (letter.toLowerCase() === letter.toUpperCase() ? letter : '%'));
