// The collection statement: its figures, which the screen shows too so that paper and screen agree, and its table report.
import { type CollectionStatement, DEFAULT_TIME_ZONE, type TabularReport, type TabularSection } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatDateTime, formatPaise } from '../page/index.ts';
import { build, type Figure, figures, ITEM_AND_AMOUNT, left, right, section, type TableMeta } from './build.ts';

export interface SummaryLine {
  label: string;
  paise: number;
  /** 1 for money in, -1 for money out; a figure that is no movement has none. */
  sign?: 1 | -1;
}

export interface SummaryGroup {
  title: string;
  /** With a total, the signed lines add up to it. */
  lines: SummaryLine[];
  total?: { label: string; paise: number };
  /** Told for their own sake, part of no total. */
  after?: SummaryLine[];
}

type Summary = CollectionStatement['summary'];

const netOnlinePaise = ({ onlineTotalPaise, patientRefunds }: Summary): number => onlineTotalPaise - patientRefunds.digitalPaise;

export function statementHeadline(summary: Summary): Figure[] {
  return [
    ['Invoices', { count: summary.patientInvoiceCount }],
    ['Net billed', { paise: summary.netPaise }],
    ['Net cash', { paise: summary.netCashPaise }],
    ['Net online', { paise: netOnlinePaise(summary) }],
    ['Still unpaid', { paise: summary.stillUnpaidPaise }],
  ];
}

export function statementSummaryGroups(summary: Summary): SummaryGroup[] {
  const { cancelledPaid, pendingCollected, patientRefunds } = summary;
  return [
    {
      title: 'Billed',
      lines: [
        { label: 'Net billed', paise: summary.netPaise },
        { label: 'Discount given', paise: summary.discountPaise },
        { label: 'Service charge', paise: summary.serviceChargePaise },
        { label: 'Tax', paise: summary.taxPaise },
      ],
    },
    {
      title: 'Cash in the drawer',
      lines: [
        { label: 'Cash at invoicing', paise: summary.cashAtInvoicingPaise, sign: 1 },
        { label: 'Paid on invoices cancelled since', paise: cancelledPaid.cashPaise, sign: 1 },
        { label: 'Pending collected', paise: pendingCollected.cashPaise, sign: 1 },
        { label: 'Refunds', paise: patientRefunds.cashPaise, sign: -1 },
        { label: 'Drawer expenses', paise: summary.drawerExpensesPaise, sign: -1 },
        { label: 'Drawer income', paise: summary.drawerIncomePaise, sign: 1 },
      ],
      total: { label: 'Net cash', paise: summary.netCashPaise },
    },
    {
      title: 'Online',
      lines: [
        { label: 'At invoicing', paise: summary.onlineAtInvoicingPaise, sign: 1 },
        { label: 'Paid on invoices cancelled since', paise: cancelledPaid.digitalPaise, sign: 1 },
        { label: 'Pending collected', paise: pendingCollected.digitalPaise, sign: 1 },
        { label: 'Refunds', paise: patientRefunds.digitalPaise, sign: -1 },
      ],
      total: { label: 'Net online', paise: netOnlinePaise(summary) },
    },
    {
      title: 'Still owed',
      lines: [
        { label: 'Patients still to pay', paise: summary.stillUnpaidPaise },
        { label: 'Clients owe (credit)', paise: summary.creditPaise },
        { label: 'Marked pending at invoicing', paise: summary.pendingMarkedPaise },
      ],
      after: [
        { label: 'Of pending collected, for older invoices', paise: pendingCollected.olderPatientInvoicesPaise },
        { label: 'Expenses paid outside the drawer', paise: summary.outsideDrawerExpensesPaise },
      ],
    },
  ];
}

export function collectionStatementTable(statement: CollectionStatement, meta: TableMeta): TabularReport {
  const { summary, counts, removals } = statement;
  const timeOf = (instant: string) => formatDateTime(instant, meta.timeZone ?? DEFAULT_TIME_ZONE);
  const sections = [
    figures('Summary', statementHeadline(summary)),
    ...statementSummaryGroups(summary).map(summaryGroup),
    invoices(statement),
    pendingCollected(statement, timeOf),
    cancelled(statement, timeOf),
  ];
  if (counts.length > 0) sections.push(cashCounts(counts, timeOf));
  if (removals.length > 0) sections.push(cashRemoved(removals, timeOf));
  return build(meta, { title: 'Collection statement', sections });
}

type TimeOf = (instant: string) => string;

function summaryGroup({ title, lines, after = [], total }: SummaryGroup): TabularSection {
  const rows = [...lines, ...after].map(({ label, paise, sign }) => [label, formatPaise(sign === -1 ? -paise : paise)]);
  return section(title, ITEM_AND_AMOUNT, rows, total ? [total.label, formatPaise(total.paise)] : null);
}

function invoices(statement: CollectionStatement): TabularSection {
  const standing = statement.invoices.filter(({ cancelled }) => !cancelled);
  const columns = [
    left('Invoice', 3),
    left('Patient', 3),
    left('Client', 2),
    left('Tests', 4),
    right('Net (Rs)'),
    right('Received (Rs)'),
    right('Pending (Rs)'),
    left('Staff', 2),
  ];
  const rows = standing.map(row => [
    row.number,
    row.patientName,
    row.clientName ?? '',
    row.items.join(', '),
    formatPaise(row.netPaise),
    formatPaise(row.receivedPaise),
    formatPaise(row.pendingPaise),
    row.staffName,
  ]);
  const netPaise = sum(standing, row => row.netPaise);
  const receivedPaise = sum(standing, row => row.receivedPaise);
  const pendingPaise = sum(standing, row => row.pendingPaise);
  const totals = ['', 'Total', '', '', formatPaise(netPaise), formatPaise(receivedPaise), formatPaise(pendingPaise), ''];
  return section('Invoices', columns, rows, totals);
}

function pendingCollected({ pendingCollected }: CollectionStatement, timeOf: TimeOf): TabularSection {
  const columns = [
    left('Invoice', 3),
    left('Patient', 3),
    left('Taken', 3),
    left('Mode', 2),
    left('Older invoice', 2),
    right('Cash (Rs)'),
    right('Digital (Rs)'),
  ];
  const rows = pendingCollected.map(row => [
    row.number,
    row.patientName,
    timeOf(row.takenAt),
    row.modeCode,
    row.olderPatientInvoice ? 'Yes' : '',
    formatPaise(row.cashPaise),
    formatPaise(row.digitalPaise),
  ]);
  const cashPaise = sum(pendingCollected, row => row.cashPaise);
  const digitalPaise = sum(pendingCollected, row => row.digitalPaise);
  return section('Pending collected', columns, rows, [
    '',
    '',
    '',
    '',
    'Total',
    formatPaise(cashPaise),
    formatPaise(digitalPaise),
  ]);
}

function cancelled({ cancelled }: CollectionStatement, timeOf: TimeOf): TabularSection {
  return section(
    'Cancelled',
    [left('Invoice', 3), left('Patient', 3), left('Cancelled', 3), left('Reason', 4), right('Net (Rs)')],
    cancelled.map(row => [row.number, row.patientName, timeOf(row.at), row.reason, formatPaise(row.netPaise)]),
    ['', '', '', 'Total', formatPaise(sum(cancelled, row => row.netPaise))],
  );
}

function cashCounts(counts: CollectionStatement['counts'], timeOf: TimeOf): TabularSection {
  return section(
    'Cash counts',
    [left('At', 3), right('Expected (Rs)'), right('Counted (Rs)'), left('Reason', 4), left('Counted by', 3)],
    counts.map(row => [
      timeOf(row.at),
      formatPaise(row.expectedPaise),
      formatPaise(row.countedPaise),
      row.reason ?? '',
      row.countedBy,
    ]),
  );
}

function cashRemoved(removals: CollectionStatement['removals'], timeOf: TimeOf): TabularSection {
  return section(
    'Cash removed',
    [left('At', 3), right('Amount (Rs)'), left('Note', 5), left('Removed by', 3)],
    removals.map(row => [timeOf(row.at), formatPaise(row.amountPaise), row.note ?? '', row.removedBy]),
  );
}
