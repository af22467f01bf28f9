import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import { hasAnyPermission, type Permission } from '@orvane/domain';

/** The permissions that allow a user to see test results. Other users only see the tests' progress. */
const VALUE_READERS: readonly Permission[] = ['work-invoice-list.view', 'patient-invoice-reports.print'];

/** Removes the results from the lines unless the user may see them. */
export function workInvoiceListFor(lines: WorkInvoiceLine[], permissions: readonly string[]): WorkInvoiceLine[] {
  return hasAnyPermission(permissions, VALUE_READERS) ? lines : lines.map(withoutValues);
}

function withoutValues(line: WorkInvoiceLine): WorkInvoiceLine {
  return {
    ...line,
    tests: line.tests.map(withoutValue),
    items: line.items.map(item => ({ ...item, tests: item.tests.map(withoutValue) })),
  };
}

function withoutValue(test: LineTest): LineTest {
  const { labTestId, shortCode, sampleType, stage, collectedAt, slo, source, sources } = test;
  // Leaves out the typed details, which may contain a result, as in "Haemolysed: potassium 8.1".
  const rejectReason = test.rejectReason?.split(':')[0];
  return {
    labTestId,
    shortCode,
    sampleType,
    stage,
    ...(collectedAt && { collectedAt }),
    ...(rejectReason && { rejectReason }),
    slo,
    source,
    sources,
  };
}
