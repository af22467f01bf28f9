import { isPartOfName, isRetiredCode, itemNames, type NamedItem, sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useCallback, useRef, useState } from 'react';

/** A test or package found by the search. */
export type Item = NamedItem & { kind: 'test' | 'package'; itemId: string; pricePaise: number };

export const SEARCH_LIMIT = 10;

type CatalogItem = Item & { active: boolean };

type Kept = { id: string; pricePaise: number; active: boolean };

const itemOf = (kind: Item['kind'], { id, pricePaise, active }: Kept, { shortCode, name, aliases }: NamedItem): CatalogItem => ({
  kind,
  itemId: id,
  shortCode,
  name,
  aliases,
  pricePaise,
  active,
});

export function suggestActiveCatalogItems(items: readonly CatalogItem[], typed: string): CatalogItem[] {
  if (isRetiredCode(typed, items)) return [];
  const wanted = typed.trim().toLowerCase();
  const holds = ({ shortCode, name, aliases = [] }: CatalogItem) =>
    shortCode.toLowerCase().startsWith(wanted) || isPartOfName(typed, [name, ...aliases]);
  const found = items.filter(item => item.active && holds(item)).sort((a, b) => a.name.localeCompare(b.name));
  return sortExactNamesFirst(found, typed, itemNames).slice(0, SEARCH_LIMIT);
}

export type ItemReads = Pick<Bridge, 'listCatalogTests' | 'listPackages' | 'findItems'>;

/**
 * Loads the server's catalog. Returns null if the request fails, for example because the user is allowed to manage clients but
 * not the catalog.
 */
async function readCatalog(api: ItemReads): Promise<CatalogItem[] | null> {
  try {
    const [tests, packages] = await Promise.all([api.listCatalogTests(), api.listPackages()]);
    return [...tests.map(test => itemOf('test', test, test.content)), ...packages.map(one => itemOf('package', one, one))];
  } catch {
    return null;
  }
}

/**
 * Returns a search for tests and packages. If the server's catalog can't be loaded, the search uses the items stored on this
 * computer. If the user works at another lab (`away`), the search fails instead, because the stored items belong to the wrong
 * lab.
 */
export function useItems(api: ItemReads, away: boolean): (typed: string) => Promise<Item[]> {
  const [first] = useState(() => readCatalog(api));
  const catalog = useRef<typeof first | null>(first);
  return useCallback(
    async typed => {
      catalog.current ??= readCatalog(api);
      const items = await catalog.current;
      if (items) return suggestActiveCatalogItems(items, typed);
      if (away) {
        // Without a catalog there is nothing to search. The next search tries to load it again.
        catalog.current = null;
        throw new Error('CATALOG_UNREAD');
      }
      const found = await api.findItems(typed).catch(() => []);
      const held = found.map(item => ({ ...item, aliases: item.matchedAlias ? [item.matchedAlias] : [] }));
      return sortExactNamesFirst(held, typed, itemNames).slice(0, SEARCH_LIMIT);
    },
    [api, away],
  );
}
