import { isPartOfName, isRetiredCode, itemNames, type NamedItem, sortExactNamesFirst } from '@orvane/domain';

export type SearchedTest = NamedItem & { id: string; active: boolean };

/**
 * Finds active tests by code or name. Exact matches come first, then codes that begin with the typed text. If only a deactivated
 * test has the typed code, nothing is found, so that nobody picks a similar test by mistake.
 */
export function findMatchingActiveTests<Test extends SearchedTest>(tests: readonly Test[], typed: string, most: number): Test[] {
  const needle = typed.trim().toLowerCase();
  if (needle === '' || isRetiredCode(typed, tests)) return [];
  const begins = ({ shortCode }: Test) => Number(shortCode.toLowerCase().startsWith(needle));
  const found = tests
    .filter(test => test.active && isPartOfName(typed, [itemNames(test).join(' ')]))
    .sort((a, b) => begins(b) - begins(a) || a.shortCode.localeCompare(b.shortCode));
  return sortExactNamesFirst(found, typed, itemNames).slice(0, most);
}
