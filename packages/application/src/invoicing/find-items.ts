import type { CatalogSnapshot } from '@orvane/contracts';
import { hasWordStart, isPartOfName, isRetiredCode, normaliseName } from '@orvane/domain';
import type { CatalogReader } from '../store/index.ts';
import { type SellableItem, sellableItems } from './sellable-items.ts';

export type FoundItem = Pick<
  SellableItem,
  'kind' | 'itemId' | 'shortCode' | 'name' | 'pricePaise' | 'fasting' | 'preparation'
> & {
  /** The alias that matched the query. Null if no alias matched, or if the code or name explains the match better. */
  matchedAlias: string | null;
};

const collator = new Intl.Collator();

type Order = (a: FoundItem, b: FoundItem) => number;
const byCode: Order = (a, b) => collator.compare(a.shortCode, b.shortCode) || collator.compare(a.name, b.name);
const byName: Order = (a, b) => collator.compare(a.name, b.name) || collator.compare(a.shortCode, b.shortCode);

/** The ways in which a query can match an item, best match first. `order` sorts the items that have the same kind of match. */
const MATCHES = [
  { how: 'code', order: byCode },
  { how: 'start-of-code', order: byCode },
  { how: 'name', order: byName },
  { how: 'alias', order: byName },
  { how: 'part-of-alias', order: byName },
  { how: 'inside-word', order: byName },
] as const;
type Match = (typeof MATCHES)[number]['how'];

function matchOf(item: SellableItem, needle: string): { how: Match; alias: string | null } | null {
  const code = item.shortCode.toLowerCase();
  if (code === needle) return { how: 'code', alias: null };
  const same = item.aliases.find(alias => normaliseName(alias) === needle) ?? null;
  if (code.startsWith(needle)) return { how: 'start-of-code', alias: same };
  if (hasWordStart(needle, item.name)) return { how: 'name', alias: same };
  if (same !== null) return { how: 'alias', alias: same };
  const holding = item.aliases.find(alias => hasWordStart(needle, alias));
  if (holding !== undefined) return { how: 'part-of-alias', alias: holding };
  if (isPartOfName(needle, [item.name])) return { how: 'inside-word', alias: null };
  const around = item.aliases.find(alias => isPartOfName(needle, [alias]));
  return around === undefined ? null : { how: 'inside-word', alias: around };
}

/** All tests and packages of the catalog, including those that are no longer sold. */
const itemsEver = ({ tests, packages }: CatalogSnapshot) => [
  ...tests.map(({ active, content: { shortCode, name, aliases } }) => ({ active, shortCode, name, aliases })),
  ...packages,
];

/** Finds tests and packages by code, name or alias, while the user types at the front desk. */
export class FindItems {
  readonly #catalog: CatalogReader;

  constructor(catalog: CatalogReader) {
    this.#catalog = catalog;
  }

  async execute(query: string): Promise<FoundItem[]> {
    const needle = normaliseName(query);
    const catalog = needle && (await this.#catalog.current());
    if (!catalog || isRetiredCode(query, itemsEver(catalog))) return [];

    const found = new Map<Match, FoundItem[]>(MATCHES.map(({ how }) => [how, []]));
    for (const item of sellableItems(catalog)) {
      const match = matchOf(item, needle);
      if (!match) continue;
      const { kind, itemId, shortCode, name, pricePaise, fasting, preparation } = item;
      found.get(match.how)?.push({ kind, itemId, shortCode, name, pricePaise, matchedAlias: match.alias, fasting, preparation });
    }
    return MATCHES.flatMap(({ how, order }) => found.get(how)?.sort(order) ?? []);
  }
}
