// The list rows for the tests of one piece of equipment.
import type { CatalogTest, Equipment, VendorTestCost } from '@orvane/contracts';
import { findTestsOn } from './equipment-list.ts';

export type TestRow = {
  testId: string;
  shortCode: string;
  name: string;
  isDefault: boolean;
  /** The cost in paise, or null if none is recorded or costs are hidden from the user. */
  costPaise: number | null;
  inactive: boolean;
};

/**
 * Lists the tests of one piece. With `costs`, this includes tests that only can run there; without, only those that do by
 * default.
 */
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
    : findTestsOn(piece, tests).map(({ id, active, content: { shortCode, name } }) => ({
        testId: id,
        shortCode,
        name,
        isDefault: true,
        costPaise: null,
        inactive: !active,
      }));
  return rows.sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || a.shortCode.localeCompare(b.shortCode));
}
