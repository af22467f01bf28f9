// The sales reports as tables: in sum, by day, by doctor, client, test and department.
import type {
  ClientReport,
  DepartmentSales,
  PatientInvoiceDoctorReport,
  SalesFigures,
  SalesSummary,
  TabularReport,
  TestReport,
} from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { build, joined, left, right, section, type TableMeta } from './build.ts';
import { percentOf } from './formats.ts';

/** What came in, before anything was paid back. */
export const collectedPaise = ({ collectedByMode }: SalesFigures): number => sum(Object.values(collectedByMode), paise => paise);

export function salesTable({ groups, total }: SalesSummary, meta: TableMeta): TabularReport {
  const labels = ['Gross', 'Discount', 'Cancelled', 'Net', 'Service', 'Tax', 'Collected', 'Refunded', 'Unpaid'];
  const cells = (figures: SalesFigures) =>
    [
      figures.grossPaise,
      figures.discountPaise,
      figures.cancellationsPaise,
      figures.netPaise,
      figures.serviceChargePaise,
      figures.taxPaise,
      collectedPaise(figures),
      figures.refundedPaise,
      figures.outstandingPaise,
    ].map(formatPaise);
  const columns = [left('Group', 3), ...labels.map(label => right(`${label} (Rs)`))];
  const rows = groups.map(({ label, figures }) => [label, ...cells(figures)]);
  return build(meta, { title: 'Sales summary', sections: [section(null, columns, rows, ['Total', ...cells(total)])] });
}

const MODE_ORDER = ['cash', 'upi', 'card', 'bank'];

/** The modes that every lab has come first, in the order people know them. A lab may have added them itself, in capitals. */
export function modesOf({ collectedByMode }: SalesFigures): string[] {
  const place = (code: string) => {
    const known = MODE_ORDER.indexOf(code.toLowerCase());
    return known < 0 ? MODE_ORDER.length : known;
  };
  return Object.keys(collectedByMode).sort((a, b) => place(a) - place(b) || a.localeCompare(b));
}

export function collectionByDayTable({ groups, total }: SalesSummary, meta: TableMeta): TabularReport {
  const modes = modesOf(total);
  const cells = (invoices: number, figures: SalesFigures) => [
    String(invoices),
    formatPaise(figures.netPaise),
    ...modes.map(code => formatPaise(figures.collectedByMode[code] ?? 0)),
    formatPaise(figures.refundedPaise + figures.cancellationsPaise),
    formatPaise(collectedPaise(figures) - figures.refundedPaise),
    formatPaise(figures.outstandingPaise),
  ];
  const columns = [
    left('Day', 2),
    right('Invoices', 1),
    right('Sales (Rs)'),
    ...modes.map(code => right(`${code.toUpperCase()} (Rs)`)),
    right('Refunded or cancelled (Rs)'),
    right('Collected (Rs)'),
    right('Pending (Rs)'),
  ];
  const rows = groups.map(({ label, patientInvoiceIds, figures }) => [label, ...cells(patientInvoiceIds.length, figures)]);
  const invoices = sum(groups, ({ patientInvoiceIds }) => patientInvoiceIds.length);
  return build(meta, {
    title: 'Collection by day',
    sections: [section(null, columns, rows, ['Total', ...cells(invoices, total)])],
  });
}

interface Measured<Row> {
  label: string;
  of(row: Row): number;
  /** An amount unless it counts something. */
  counts?: true;
}

/** A row for each name, and under every column its sum. */
function summedTable<Row>(
  title: string,
  name: { label: string; weight: number; of(row: Row): string },
  measured: readonly Measured<Row>[],
  rows: readonly Row[],
  meta: TableMeta,
): TabularReport {
  const cell = ({ counts }: Measured<Row>, value: number) => (counts ? String(value) : formatPaise(value));
  const columns = [
    left(name.label, name.weight),
    ...measured.map(({ label, counts }) => (counts ? right(label, 1) : right(`${label} (Rs)`))),
  ];
  const cells = rows.map(row => [name.of(row), ...measured.map(column => cell(column, column.of(row)))]);
  const totals = ['Total', ...measured.map(column => cell(column, sum(rows, column.of)))];
  return build(meta, { title, sections: [section(null, columns, cells, totals)] });
}

export function patientInvoiceDoctorTable(report: PatientInvoiceDoctorReport, meta: TableMeta): TabularReport {
  return summedTable(
    'Sales by doctor',
    { label: 'Doctor', weight: 4, of: row => row.patientInvoiceDoctor },
    [
      { label: 'Invoices', of: row => row.patientInvoiceCount, counts: true },
      { label: 'Tests', of: row => row.testCount, counts: true },
      { label: 'Gross', of: row => row.grossPaise },
      { label: 'Discount', of: row => row.discountPaise },
      { label: 'Net', of: row => row.netPaise },
      { label: 'Collected', of: row => row.collectedPaise },
    ],
    report,
    meta,
  );
}

export function clientTable(report: ClientReport, meta: TableMeta): TabularReport {
  return summedTable(
    'Sales by client',
    { label: 'Client', weight: 4, of: row => row.client },
    [
      { label: 'Invoices', of: row => row.totalCount, counts: true },
      { label: 'Total', of: row => row.totalPaise },
      { label: 'Discount', of: row => row.discountPaise },
      { label: 'Cash', of: row => row.cashPaise },
      { label: 'Credit', of: row => row.creditPaise },
      { label: 'Collected', of: row => row.collectedPaise },
      { label: 'Balance', of: row => row.balancePaise },
    ],
    report,
    meta,
  );
}

export function testTable(report: TestReport, meta: TableMeta): TabularReport {
  return summedTable(
    'Sales by test',
    { label: 'Test', weight: 6, of: row => row.name },
    [
      { label: 'Count', of: row => row.count, counts: true },
      { label: 'Amount', of: row => row.amountPaise },
    ],
    report,
    meta,
  );
}

export function departmentSalesTable({ rows, discountPaise }: DepartmentSales, meta: TableMeta): TabularReport {
  // A lab that keeps no costs sees no empty columns for them.
  const withCost = rows.some(({ costPaise }) => costPaise !== null);
  const allSales = sum(rows, ({ salesPaise }) => salesPaise);
  const cells = (tests: number, salesPaise: number, costPaise: number) => [
    String(tests),
    formatPaise(salesPaise),
    ...(withCost ? [formatPaise(costPaise), percentOf(salesPaise - costPaise, salesPaise)] : []),
    percentOf(salesPaise, allSales),
  ];
  const columns = [
    left('Department', 4),
    right('Tests', 1),
    right('Sales (Rs)'),
    ...(withCost ? [right('Cost (Rs)'), right('Margin', 1)] : []),
    right('Share', 1),
  ];
  const allTests = sum(rows, ({ testCount }) => testCount);
  const allCosts = sum(rows, ({ costPaise }) => costPaise ?? 0);
  return build(meta, {
    title: 'Sales by department',
    subtitle: joined([
      meta.labName,
      meta.period,
      `Prices as billed; invoice discounts of ${formatPaise(discountPaise)} are not on any line`,
    ]),
    sections: [
      section(
        null,
        columns,
        rows.map(({ name, packageTestCount, testCount, salesPaise, costPaise }) => [
          packageTestCount > 0 ? `${name} (+${packageTestCount} in packages)` : name,
          ...cells(testCount, salesPaise, costPaise ?? 0),
        ]),
        ['All departments', ...cells(allTests, allSales, allCosts)],
      ),
    ],
  });
}
