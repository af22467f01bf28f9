import type { ItemKind, Priority } from '@orvane/contracts';

export interface BilledItem {
  kind: ItemKind;
  itemId: string;
  priority: Priority;
  patientInvoiceItemId: string;
}

export interface ExpandedTest {
  testId: string;
  priority: Priority;
  /** The invoice item through which the test was ordered. */
  patientInvoiceItemId: string;
}

/**
 * Lists the lab tests that an invoice's items require, each test once. A test billed by itself keeps its own item and priority,
 * even if a package contains it too. A test in two packages belongs to the first of them.
 */
export function expandItems(
  items: readonly BilledItem[],
  packageTests: (packageId: string) => readonly string[],
): ExpandedTest[] {
  const billedAlone = new Set(items.filter(({ kind }) => kind === 'test').map(({ itemId }) => itemId));
  const tests = new Map<string, ExpandedTest>();
  for (const { kind, itemId, priority, patientInvoiceItemId } of items) {
    const brought = kind === 'test' ? [itemId] : packageTests(itemId).filter(testId => !billedAlone.has(testId));
    for (const testId of brought) {
      if (!tests.has(testId)) tests.set(testId, { testId, priority, patientInvoiceItemId });
    }
  }
  return [...tests.values()];
}

/**
 * Finds another item of the invoice that contains every test of `item`, since the patient would pay for these tests twice. If two
 * items have the same tests, only the later one counts as contained in the other. `isPartOf` says whether a larger test measures
 * all values of another one.
 */
export function findIncludingItem<Item extends Pick<BilledItem, 'kind' | 'itemId'>>(
  item: Item,
  items: readonly Item[],
  packageTests: (packageId: string) => readonly string[],
  isPartOf: (testId: string, largerId: string) => boolean = () => false,
): Item | undefined {
  const testsOf = ({ kind, itemId }: Item) => (kind === 'test' ? [itemId] : packageTests(itemId));
  const contains = (tests: readonly string[], others: readonly string[]) =>
    others.every(other => tests.includes(other) || tests.some(test => isPartOf(other, test)));
  const own = testsOf(item);
  const place = items.indexOf(item);
  return items.find((other, otherPlace) => {
    if (otherPlace === place || own.length === 0) return false;
    const tests = testsOf(other);
    return contains(tests, own) && (otherPlace < place || !contains(own, tests));
  });
}
