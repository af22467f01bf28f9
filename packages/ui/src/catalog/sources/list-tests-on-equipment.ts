// The list rows for the tests of one piece of equipment.
import type { CatalogTest, Equipment, VendorTestCost } from '@orvane/contracts';
import { findTestsRunByDefaultOn } from './equipment-list.ts';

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
 * Lists the tests of one machine or tool. With `costs`, the list includes every test that can run on it. Otherwise it has only
 * the tests that run on it by default.
 */
export function listTestsOnEquipment(
  piece: Equipment,
  tests: readonly CatalogTest[],
  costs: readonly VendorTestCost[] | null,
): TestRow[] {
  const rows: TestRow[] = costs
    ? costs.map(({ testId, shortCode, testName, isDefault, costPaise }) => ({
        testId,
        shortCode,
        name: testName,
        isDefault,
        costPaise,
        inactive: tests.some(({ id, active }) => id === testId && !active),
      }))
    : findTestsRunByDefaultOn(piece, tests).map(({ id, active, content: { shortCode, name } }) => ({
        testId: id,
        shortCode,
        name,
        isDefault: true,
        costPaise: null,
        inactive: !active,
      }));
  return rows.sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || a.shortCode.localeCompare(b.shortCode));
}
