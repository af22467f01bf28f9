import { allowedInXml } from './xml.ts';

/** In 16-bit units, as spreadsheet programs count. */
export const SHEET_NAME_MAX = 31;

/** A name that spreadsheet programs accept, unlike those `taken`, whatever their case. `index` is the sheet's place, from 0. */
export function sheetName(heading: string | null, index: number, taken: Set<string>): string {
  const position = index + 1;
  const name = trimmed(allowedInXml(heading ?? '').replace(/[\\/?*[\]:\s]+/g, ' '));
  let chosen = name ? cutToFit(name) : `Sheet ${position}`;
  for (let number = position; taken.has(chosen.toLowerCase()); number++) chosen = cutToFit(name || 'Sheet', ` (${number})`);
  taken.add(chosen.toLowerCase());
  return chosen;
}

function cutToFit(name: string, suffix = ''): string {
  const cut = name.slice(0, SHEET_NAME_MAX - suffix.length).replace(/[\uD800-\uDBFF]$/, ''); // never half a character
  return trimmed(cut) + suffix;
}

/** A name with an apostrophe at either end makes the whole workbook count as damaged. */
const trimmed = (name: string): string => name.replace(/^[\s']+|[\s']+$/g, '');
