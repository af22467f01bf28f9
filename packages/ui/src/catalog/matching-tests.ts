import { isPartOf, isRetiredCode, itemNames, type NamedItem, namedFirst } from '@orvane/domain';

export type SearchedTest = NamedItem & { id: string; active: boolean };

/** The tests in use that hold what is typed: the one called so first, then those whose code begins with it, then the rest. */
export function matchingTests<Test extends SearchedTest>(tests: readonly Test[], typed: string, most: number): Test[] {
  const needle = typed.trim().toLowerCase();
  if (needle === '' || isRetiredCode(typed, tests)) return [];
  const begins = ({ shortCode }: Test) => Number(shortCode.toLowerCase().startsWith(needle));
  const found = tests
    .filter(test => test.active && isPartOf(typed, [itemNames(test).join(' ')]))
    .sort((a, b) => begins(b) - begins(a) || a.shortCode.localeCompare(b.shortCode));
  return namedFirst(found, typed, itemNames).slice(0, most);
}
