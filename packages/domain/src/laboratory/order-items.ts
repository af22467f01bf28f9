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
  /** The invoice item that brought the test. */
  patientInvoiceItemId: string;
}

/**
 * The tests that an invoice's items make, each once. One billed by itself keeps its own item and priority whatever the
 * packages hold; one that two packages share belongs to the earlier.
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
