import { literally } from './sql.ts';

/**
 * For a FROM: the patients who are called so whole, in any case, with the values below. LIKE alone would read every name; here the
 * index leads to those with the same first letter.
 */
export const OF_WHOLE_NAME = `json_each(:initials) CROSS JOIN patient INDEXED BY patient_search
  ON search_name BETWEEN value AND value || char(0x10FFFF) AND search_name LIKE :wholeName ESCAPE '\\'`;

export interface WholeName {
  /** A list in JSON. */
  initials: string;
  wholeName: string;
}

/** Of a name in its search form. */
export function wholeNameOf(form: string): WholeName {
  const [initial = ''] = form;
  return {
    initials: JSON.stringify([...new Set([initial.toUpperCase(), initial.toLowerCase()])]),
    wholeName: anyCase(literally(form)),
  };
}

/** LIKE folds the case of A to Z alone, so any other letter that has a case may stand for anything. */
export const anyCase = (pattern: string): string =>
  pattern.replace(/[^\0-\x7F]/gu, letter => (letter.toLowerCase() === letter.toUpperCase() ? letter : '%'));
