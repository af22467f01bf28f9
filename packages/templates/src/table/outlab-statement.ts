// The tests sent to one outlab, to be held against that outlab's own invoice.
import type { TabularReport, VendorOutlabStatement, VendorOutlabStatementLine } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, left, right, section, type TableMeta } from './build.ts';
import { formatDay } from './formats.ts';

const ORDER = ['patientInvoiceDay', 'patientName', 'testName', 'patientInvoiceNumber'] as const;

/** By character code: the outlab sorts its own list the same way, whatever its language. */
export function statementOrder<Line extends Pick<VendorOutlabStatementLine, (typeof ORDER)[number]>>(
  lines: readonly Line[],
): Line[] {
  return lines.toSorted((a, b) => {
    const key = ORDER.find(key => a[key] !== b[key]);
    if (!key) return 0;
    return a[key] < b[key] ? -1 : 1;
  });
}

export function vendorOutlabStatementTable(statement: VendorOutlabStatement, meta: TableMeta): TabularReport {
  const { vendorName, from, to, lines } = statement;
  const rows = statementOrder(lines).map(line => [
    formatDay(line.patientInvoiceDay),
    line.patientName,
    line.patientInvoiceNumber,
    // It stays on the list: the sample went all the same.
    `${line.testName}${line.patientInvoiceCancelled ? ' (invoice cancelled)' : ''}`,
    line.costPaise === null ? 'no cost' : formatPaise(line.costPaise),
  ]);
  const unpriced = lines.filter(({ costPaise }) => costPaise === null).length;
  const totals = [
    `${lines.length} ${lines.length === 1 ? 'test' : 'tests'}`,
    unpriced === 0 ? '' : `${unpriced} without a cost`,
    '',
    'Total',
    formatPaise(sum(lines, ({ costPaise }) => costPaise ?? 0)),
  ];
  const columns = [left('Date', 2), left('Patient', 4), left('Invoice no', 2), left('Test', 4), right('Cost (Rs)')];
  return build(meta, {
    title: 'Outlab statement',
    subtitle: `${vendorName} - ${meta.period ?? `${formatDay(from)} to ${formatDay(to)}`}`,
    letterhead: true,
    sections: [section(vendorName, columns, rows, totals)],
  });
}
