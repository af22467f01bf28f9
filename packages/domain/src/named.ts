// People type by heart. What is typed whole, a code, a name or a phone, means the record that is called so, before all others that
// only hold the text. Every box that looks something up goes by this.
import { phoneDigits } from './patients/phone.ts';
import { searchForm } from './patients/search-form.ts';

/** What a record is called, first of all by its code, or where it has none by its name. */
export type Names = readonly (string | null | undefined)[];

/** A name as names are compared: in any case, however its letters and gaps were written. */
export const nameForm = (text: string): string => searchForm(text).trim().toLowerCase();

/** Tells the names that the typed text is: neither case nor outer spaces count, and of a phone only its digits. */
function sameAs(typed: string): (name: string) => boolean {
  const digits = phoneDigits(typed);
  if (digits !== null) return name => phoneDigits(name) === digits;
  const wanted = nameForm(typed);
  return name => wanted !== '' && nameForm(name) === wanted;
}

/** Whether the typed text is one of the names, whole. */
export function isNamed(typed: string, names: Names): boolean {
  const isIt = sameAs(typed);
  return names.some(name => name && isIt(name));
}

/** Whether one of the names holds the typed text; each holds an empty one. */
export function isPartOf(typed: string, names: Names): boolean {
  const wanted = nameForm(typed);
  return names.some(name => nameForm(name ?? '').includes(wanted));
}

/** Those that the typed text names come first, and of them those that it is the first name of; else the order stays. */
export function namedFirst<Row>(rows: readonly Row[], typed: string, namesOf: (row: Row) => Names): Row[] {
  const isIt = sameAs(typed);
  const ranks = Map.groupBy(rows, row => {
    const place = namesOf(row).findIndex(name => name && isIt(name));
    return place === -1 ? 'unnamed' : place === 0 ? 'first' : 'other';
  });
  return (['first', 'other', 'unnamed'] as const).flatMap(rank => ranks.get(rank) ?? []);
}
