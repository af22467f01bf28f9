import { isOneOfNames, type Names } from '../named.ts';

/** The names by which users find a test or a package. */
export interface NamedItem {
  shortCode: string;
  name: string;
  aliases?: readonly string[] | undefined;
}

export const itemNames = ({ shortCode, name, aliases = [] }: NamedItem): Names => [shortCode, name, ...aliases];

/**
 * Whether the typed text is a number that isn't the item's complete code or name. The user may have meant it for another field, such
 * as a price, a discount or an age.
 */
export const isUnrelatedNumber = (typed: string, names: Names): boolean =>
  /^[\d.,]+%?$/.test(typed.trim()) && !isOneOfNames(typed, names);

/**
 * Whether the text is the code of a retired test or package, and not a name of an active one. If so, search boxes show no
 * results, so that nobody picks a similar test by mistake.
 */
export const isRetiredCode = (typed: string, items: readonly (NamedItem & { active: boolean })[]): boolean =>
  items.some(({ active, shortCode }) => !active && isOneOfNames(typed, [shortCode])) &&
  !items.some(item => item.active && isOneOfNames(typed, itemNames(item)));
