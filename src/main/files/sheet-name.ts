import { removeInvalidXmlCharacters } from './xml.ts';

/** The maximum length of a sheet's name, in UTF-16 code units, as spreadsheet programs count. */
export const SHEET_NAME_MAX = 31;

/**
 * Creates a valid sheet name from a heading. It differs from the names in `taken`, ignoring their case. `index` is the sheet's
 * position, counted from 0.
 */
export function sheetName(heading: string | null, index: number, taken: Set<string>): string {
  const position = index + 1;
  const name = trimmed(removeInvalidXmlCharacters(heading ?? '').replace(/[\\/?*[\]:\s]+/g, ' '));
  let chosen = name ? cutToFit(name) : `Sheet ${position}`;
  for (let number = position; taken.has(chosen.toLowerCase()); number++) chosen = cutToFit(name || 'Sheet', ` (${number})`);
  taken.add(chosen.toLowerCase());
  return chosen;
}

function cutToFit(name: string, suffix = ''): string {
  // If only the first half of a surrogate pair fits, it is left out.
  const cut = name.slice(0, SHEET_NAME_MAX - suffix.length).replace(/[\uD800-\uDBFF]$/, '');
  return trimmed(cut) + suffix;
}

/**
 * Removes spaces and apostrophes at both ends of a sheet's name. If a name begins or ends with an apostrophe, spreadsheet
 * programs report the whole workbook as damaged.
 */
const trimmed = (name: string): string => name.replace(/^[\s']+|[\s']+$/g, '');
