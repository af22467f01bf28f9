import type { Bridge } from '@orvane/requests';
import { useCallback, useRef, useState } from 'react';

/** A test or package as the search finds it. */
export type Item = { kind: 'test' | 'package'; itemId: string; shortCode: string; name: string; pricePaise: number };

export const SEARCH_LIMIT = 10;

type Sold = { shortCode: string; name: string };

const itemOf = (kind: Item['kind'], { id, pricePaise }: { id: string; pricePaise: number }, { shortCode, name }: Sold): Item => ({
  kind,
  itemId: id,
  shortCode,
  name,
  pricePaise,
});

export function searchItems(items: readonly Item[], typed: string): Item[] {
  const wanted = typed.trim().toLowerCase();
  const isCode = ({ shortCode }: Item) => Number(shortCode.toLowerCase() === wanted);
  return items
    .filter(({ shortCode, name }) => shortCode.toLowerCase().startsWith(wanted) || name.toLowerCase().includes(wanted))
    .sort((a, b) => isCode(b) - isCode(a) || a.name.localeCompare(b.name))
    .slice(0, SEARCH_LIMIT);
}

export type ItemReads = Pick<Bridge, 'listCatalogTests' | 'listPackages' | 'findItems'>;

/** Null for whoever may manage clients but not the catalog. */
async function readCatalog(api: ItemReads): Promise<Item[] | null> {
  try {
    const [tests, packages] = await Promise.all([api.listCatalogTests(), api.listPackages()]);
    return [
      ...tests.filter(({ active }) => active).map(test => itemOf('test', test, test.content)),
      ...packages.filter(({ active }) => active).map(one => itemOf('package', one, one)),
    ];
  } catch {
    return null;
  }
}

/**
 * Finds what can have a rate: in the server's catalog, or else among this computer's own items. Those are another lab's while the
 * person is away, and the search is refused.
 */
export function useItems(api: ItemReads, away: boolean): (typed: string) => Promise<Item[]> {
  const [first] = useState(() => readCatalog(api));
  const catalog = useRef<typeof first | null>(first);
  return useCallback(
    async typed => {
      catalog.current ??= readCatalog(api);
      const items = await catalog.current;
      if (items) return searchItems(items, typed);
      if (away) {
        // There is nothing else to search: what is typed next reads again.
        catalog.current = null;
        throw new Error('CATALOG_UNREAD');
      }
      const found = await api.findItems(typed).catch(() => []);
      return found.slice(0, SEARCH_LIMIT);
    },
    [api, away],
  );
}
