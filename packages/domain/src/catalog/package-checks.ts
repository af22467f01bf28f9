// Finds problems of a package: it costs more than its tests, contains inactive tests, or shares tests with other packages.
import type { CatalogTest, Package } from '@orvane/contracts';

export interface PackageChecks {
  /** The total price of the package's active tests when they are bought separately. */
  alonePaise: number;
  /** How much more the package costs than its tests bought separately; null if it doesn't cost more. */
  aboveAlonePaise: number | null;
  inactiveTestIds: string[];
  overlaps: { packageId: string; testIds: string[] }[];
}

export function packageChecks(
  pkg: Pick<Package, 'id' | 'active' | 'pricePaise' | 'testIds'>,
  tests: readonly Pick<CatalogTest, 'id' | 'active' | 'pricePaise'>[],
  packages: readonly Pick<Package, 'id' | 'active' | 'testIds'>[],
): PackageChecks {
  const testIds = [...new Set(pkg.testIds)];
  const prices = new Map(tests.filter(test => test.active).map(test => [test.id, test.pricePaise]));
  const alonePaise = testIds.reduce((sum, id) => sum + (prices.get(id) ?? 0), 0);
  return {
    alonePaise,
    aboveAlonePaise: pkg.pricePaise > alonePaise ? pkg.pricePaise - alonePaise : null,
    inactiveTestIds: testIds.filter(id => !prices.has(id)),
    overlaps: packages
      .filter(other => other.active && other.id !== pkg.id)
      .map(other => ({ packageId: other.id, testIds: testIds.filter(id => other.testIds.includes(id)) }))
      .filter(overlap => overlap.testIds.length > 0),
  };
}
