// The list of tests sent to an outside lab, to be compared with that outside lab's invoice.
import type { TabularReport, VendorOutlabStatement, VendorOutlabStatementLine } from '@orvane/contracts';
import { fitText, sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, left, right, summedSection, type TableMeta } from './build.ts';
import { formatDay } from './formats.ts';

const ORDER = ['patientInvoiceDay', 'patientName', 'testName', 'patientInvoiceNumber'] as const;

/** Sorts the lines by character code, so that the order doesn't depend on the computer's language. */
export function statementOrder<Line extends Pick<VendorOutlabStatementLine, (typeof ORDER)[number]>>(
  lines: readonly Line[],
): Line[] {
  return lines.toSorted((a, b) => {
    const key = ORDER.find(key => a[key] !== b[key]);
    if (!key) return 0;
    return a[key] < b[key] ? -1 : 1;
  });
}

/** Longer names are cut in the title, so that the days still fit into the name of a saved file. */
const TITLE_NAME_MAX = 75;

/** The title contains the outside lab's name, and so does the name of a saved file. */
export function vendorOutlabStatementTable(statement: VendorOutlabStatement, meta: TableMeta): TabularReport {
  const { vendorName, from, to, lines } = statement;
  const unpriced = lines.filter(({ costPaise }) => costPaise === null).length;
  const total = formatPaise(sum(lines, ({ costPaise }) => costPaise ?? 0));
  return build(meta, {
    title: `Outlab statement for ${fitText(vendorName, TITLE_NAME_MAX)}`,
    subtitle: meta.period ?? `${formatDay(from)} to ${formatDay(to)}`,
    letterhead: true,
    sections: [
      summedSection(vendorName, statementOrder(lines), [
        left('Date', 2, line => formatDay(line.patientInvoiceDay), `${lines.length} ${lines.length === 1 ? 'test' : 'tests'}`),
        left('Patient', 4, line => line.patientName, unpriced === 0 ? '' : `${unpriced} without a cost`),
        left('Invoice no', 2, line => line.patientInvoiceNumber, ''),
        left('Test', 4, testOf, 'Total'),
        right('Cost (Rs)', 2, ({ costPaise }) => (costPaise === null ? 'no cost' : formatPaise(costPaise)), total),
      ]),
    ],
  });
}

/**
 * The test's name on the statement of an outside lab. Tests of cancelled invoices are listed too, because their samples were sent
 * to the outside lab.
 */
function testOf({ testName, patientInvoiceCancelled }: VendorOutlabStatementLine): string {
  return `${testName}${patientInvoiceCancelled ? ' (invoice cancelled)' : ''}`;
}
