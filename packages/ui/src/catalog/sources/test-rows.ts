// The tests of one piece of equipment, as its list shows them.
import type { CatalogTest, Equipment, VendorTestCost } from '@orvane/contracts';
import { runsBy } from './equipment-list.ts';

export type TestRow = {
  testId: string;
  shortCode: string;
  name: string;
  isDefault: boolean;
  /** Null without one, or where costs are not shown. */
  costPaise: number | null;
  inactive: boolean;
};

/** With the costs also tests that can run there; without them those that do. */
export function testRows(piece: Equipment, tests: readonly CatalogTest[], costs: readonly VendorTestCost[] | null): TestRow[] {
  const rows: TestRow[] = costs
    ? costs.map(({ testId, shortCode, testName, isDefault, costPaise }) => ({
        testId,
        shortCode,
        name: testName,
        isDefault,
        costPaise,
        inactive: tests.some(({ id, active }) => id === testId && !active),
      }))
    : runsBy(piece, tests).map(({ id, active, content: { shortCode, name } }) => ({
        testId: id,
        shortCode,
        name,
        isDefault: true,
        costPaise: null,
        inactive: !active,
      }));
  return rows.sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || a.shortCode.localeCompare(b.shortCode));
}
