// Filters and sorts the list of packages.
import type { CatalogTest, Package } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';

type PackageOrder = 'code' | 'name' | 'price';

/** The list's filter and sort order. If `show` is "off", the list has the deactivated packages, otherwise the active ones. */
export type PackagesView = { show: 'off' | null; words: string; order: PackageOrder };

export const SHOW_ITEMS = [{ id: 'off', label: 'Deactivated' }] as const;

export const SORTS: readonly { value: PackageOrder; label: string }[] = [
  { value: 'code', label: 'Short code' },
  { value: 'name', label: 'Name' },
  { value: 'price', label: 'Lowest price' },
];

const ORDERS: Record<PackageOrder, (a: Package, b: Package) => number> = {
  code: (a, b) => a.shortCode.localeCompare(b.shortCode),
  name: () => 0,
  price: (a, b) => a.pricePaise - b.pricePaise,
};

export function listedPackages(packages: readonly Package[], { show, words, order }: PackagesView): Package[] {
  return packages
    .filter(({ active, name, shortCode }) => active === (show === null) && isPartOfName(words, [`${name} ${shortCode}`]))
    .sort((a, b) => ORDERS[order](a, b) || a.name.localeCompare(b.name));
}

const SHOWN_CODES = 3;

/**
 * The first short codes of the package's tests, such as "CBC LFT KFT …". Tests that are no longer in the catalog are left out.
 */
export function firstCodes({ testIds }: Package, tests: readonly CatalogTest[]): string {
  const codes = testIds.flatMap(id => tests.find(test => test.id === id)?.content.shortCode ?? []);
  return codes.slice(0, SHOWN_CODES).join(' ') + (codes.length > SHOWN_CODES ? ' …' : '');
}
