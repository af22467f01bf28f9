import { isOneOfNames, type Names } from '../named.ts';

/** The names by which users find a test or a package. */
export interface NamedItem {
  shortCode: string;
  name: string;
  aliases?: readonly string[] | undefined;
}

export const itemNames = ({ shortCode, name, aliases = [] }: NamedItem): Names => [shortCode, name, ...aliases];

/**
 * Whether the text is the code of a retired test or package, and not a name of an active one. If so, search boxes show no
 * results, so that nobody picks a similar test by mistake.
 */
export const isRetiredCode = (typed: string, items: readonly (NamedItem & { active: boolean })[]): boolean =>
  items.some(({ active, shortCode }) => !active && isOneOfNames(typed, [shortCode])) &&
  !items.some(item => item.active && isOneOfNames(typed, itemNames(item)));
