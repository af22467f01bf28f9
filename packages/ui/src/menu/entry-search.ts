// Finds menu entries by name or keyword.
import type { MenuEntry } from './menu.ts';
import { SCREEN_LABELS, type ScreenId } from './screen-table.ts';

const folded = (text: string) => text.trim().toLocaleLowerCase();
const matches = (label: string, query: string) => folded(label).includes(query);

export const entryNames = ({ label, screens, keywords }: MenuEntry): string[] => [
  label,
  ...screens.map(screen => SCREEN_LABELS[screen]),
  ...keywords,
];

export function entryMatches(entry: MenuEntry, typed: string): boolean {
  const query = folded(typed);
  return query !== '' && entryNames(entry).some(name => matches(name, query));
}

/**
 * Returns the first of a menu entry's pages whose name contains the typed text. Returns undefined if the entry's own name already
 * contains the text.
 */
export function matchedTab({ label, screens }: MenuEntry, typed: string): ScreenId | undefined {
  const query = folded(typed);
  if (query === '' || matches(label, query)) return undefined;
  return screens.find(screen => matches(SCREEN_LABELS[screen], query));
}
