import { isNamed, type Names } from '../named.ts';

/** A test or a package, by what people call it. */
export interface NamedItem {
  shortCode: string;
  name: string;
  aliases?: readonly string[] | undefined;
}

export const itemNames = ({ shortCode, name, aliases = [] }: NamedItem): Names => [shortCode, name, ...aliases];

/**
 * Whether the typed text is the code of something that is no longer in use, and names nothing that is: a box that adds then offers
 * nothing in its stead.
 */
export const isRetiredCode = (typed: string, items: readonly (NamedItem & { active: boolean })[]): boolean =>
  items.some(({ active, shortCode }) => !active && isNamed(typed, [shortCode])) &&
  !items.some(item => item.active && isNamed(typed, itemNames(item)));
