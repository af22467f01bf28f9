// Compares the prices of the tests and packages sold in a range of days with their costs. The rows are either departments, or
// single tests and packages.
import type { DayRangeQuery, DepartmentSales, ItemKind, PriceAndCost, PriceAndCostRow } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books, BookTest } from '../books/books.ts';
import { uncancelledInvoicesOf } from './days.ts';

interface SoldItem {
  kind: ItemKind;
  itemId: string;
  shortCode: string;
  name: string;
  pricePaise: number;
  /**
   * The tests ordered with this item, which is a single test or a package. If several items include the same test, only one lists
   * it: the test billed alone, or else the first package.
   */
  tests: BookTest[];
}

const soldItems = (books: Books, days: DayRangeQuery): SoldItem[] =>
  uncancelledInvoicesOf(books.patientInvoices, days).flatMap(({ records, tests }) =>
    records.placed.items.map(item => ({
      ...item,
      tests: tests.filter(({ patientInvoiceItemId }) => patientInvoiceItemId === item.id),
    })),
  );

/** The total discount on the invoices of these days. Discounts apply to whole invoices, not to single items. */
const discountOn = (books: Books, days: DayRangeQuery): number =>
  sum(uncancelledInvoicesOf(books.patientInvoices, days), ({ discountPaise }) => discountPaise);

const figuresOf = (items: readonly SoldItem[]) => ({
  pricePaise: sum(items, ({ pricePaise }) => pricePaise),
  costPaise: sum(items, ({ tests }) => sum(tests, ({ costPaise }) => costPaise ?? 0)),
  noCostCount: items.filter(({ tests }) => tests.some(({ costPaise }) => costPaise === null)).length,
});

const NO_DEPARTMENT = { departmentCode: '', departmentName: 'No department', departmentOrder: Number.POSITIVE_INFINITY };
const departmentOf = (test: BookTest | undefined) => test?.records.test.content ?? NO_DEPARTMENT;

/**
 * Sales by department. Each department has one row, and all packages together have one row. A department's row also counts the
 * tests that were sold in packages, but not their price.
 */
export function departmentSales(books: Books, days: DayRangeQuery, seesCosts: boolean): DepartmentSales {
  const items = soldItems(books, days);
  const alone = items.filter(({ kind }) => kind === 'test');
  const packages = items.filter(({ kind }) => kind === 'package');
  const packageTests = packages.flatMap(({ tests }) => tests);

  const departments = [...alone.map(({ tests }) => tests[0]), ...packageTests]
    .map(departmentOf)
    .sort((a, b) => a.departmentOrder - b.departmentOrder);
  const names = new Map(departments.map(({ departmentCode, departmentName }) => [departmentCode, departmentName]));

  const row = (code: string, name: string, sold: readonly SoldItem[], packageTestCount: number) => {
    const { pricePaise, costPaise, noCostCount } = figuresOf(sold);
    return {
      code,
      name,
      testCount: sold.length,
      packageTestCount,
      salesPaise: pricePaise,
      costPaise: seesCosts ? costPaise : null,
      noCostCount: seesCosts ? noCostCount : 0,
    };
  };
  const rows = [...names].map(([code, name]) => {
    const isHere = (test: BookTest | undefined) => departmentOf(test).departmentCode === code;
    return row(
      code,
      name,
      alone.filter(({ tests }) => isHere(tests[0])),
      packageTests.filter(isHere).length,
    );
  });
  if (packages.length > 0) rows.push(row('packages', 'Packages', packages, 0));
  return { from: days.from, to: days.to, rows, discountPaise: discountOn(books, days) };
}

export function priceAndCost(books: Books, days: DayRangeQuery): PriceAndCost {
  const items = soldItems(books, days);
  const rowsOf = (wanted: ItemKind): PriceAndCostRow[] =>
    [
      ...Map.groupBy(
        items.filter(({ kind }) => kind === wanted),
        ({ itemId }) => itemId,
      ),
    ].map(([itemId, sold]) => ({
      itemId,
      shortCode: sold.at(-1)?.shortCode ?? '',
      name: sold.at(-1)?.name ?? '',
      count: sold.length,
      ...figuresOf(sold),
    }));
  return {
    from: days.from,
    to: days.to,
    tests: rowsOf('test'),
    packages: rowsOf('package'),
    discountPaise: discountOn(books, days),
  };
}
