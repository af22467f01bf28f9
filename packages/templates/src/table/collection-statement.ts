// Builds the collection statement, the report of the money that the lab collected. The screen uses the same figures, so that it
// always agrees with the printed statement.
import { type CollectionStatement, DEFAULT_TIME_ZONE, type TabularReport, type TabularSection } from '@orvane/contracts';
import { formatDateTime, formatPaise } from '../page/index.ts';
import { amount, build, type Figure, figures, left, right, section, summedSection, type TableMeta } from './build.ts';

export interface SummaryLine {
  label: string;
  /**
   * The amount before its sign is applied. Refunds of 30,000 paise are held as 30,000 with the
   * sign -1, and are printed as -300.00.
   */
  paise: number;
  /** 1 if the amount is added to the group's total, and -1 if it is subtracted. Missing if the amount isn't part of a total. */
  sign?: 1 | -1;
}

export interface SummaryGroup {
  title: string;
  /** The lines of the group. If the group has a total, it is the money received minus the money paid out. */
  lines: SummaryLine[];
  /**
   * Supplied separately, not added up from `lines`, so the two must agree. A new line in a group
   * with a total needs a sign, and the total has to include its amount.
   */
  total?: { label: string; paise: number };
  /** Further figures below the total, which aren't part of it. */
  after?: SummaryLine[];
}

type Summary = CollectionStatement['summary'];

/**
 * Refunds paid digitally are taken off the online total: 60,000 - 2,000 = 58,000. The headline and
 * the Online group both use this function, so they can't show different figures.
 */
const netOnlinePaise = ({ onlineTotalPaise, patientRefunds }: Summary): number => onlineTotalPaise - patientRefunds.digitalPaise;

/**
 * Returns numbers, not text, so that the caller can format them. `figures` prints a count of 3 as
 * 3, but 300,000 paise as 3,000.00.
 */
export function statementHeadline(summary: Summary): Figure[] {
  return [
    ['Invoices', { count: summary.patientInvoiceCount }],
    ['Net billed', { paise: summary.netPaise }],
    ['Net cash', { paise: summary.netCashPaise }],
    ['Net online', { paise: netOnlinePaise(summary) }],
    ['Still unpaid', { paise: summary.stillUnpaidPaise }],
  ];
}

/**
 * Only the cash and online groups have a total. The lines of the other two are separate figures
 * without a sign, and get no totals row.
 */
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

/** If the statement covers only one computer, pass its name. The title then contains it, and so does the name of a saved file. */
export function collectionStatementTable(statement: CollectionStatement, meta: TableMeta, computerName?: string): TabularReport {
  const { summary, counts, removals } = statement;
  const timeOf = (instant: string) => formatDateTime(instant, meta.timeZone ?? DEFAULT_TIME_ZONE);
  // The sections appear in this order. Invoices, later payments and cancellations are included
  // even if there are none, and then have totals of 0.00.
  const sections = [
    figures('Summary', statementHeadline(summary)),
    ...statementSummaryGroups(summary).map(summaryGroup),
    invoices(statement),
    pendingCollected(statement, timeOf),
    cancelled(statement, timeOf),
  ];
  if (counts.length > 0) sections.push(cashCounts(counts, timeOf));
  if (removals.length > 0) sections.push(cashRemoved(removals, timeOf));
  // An empty computer name counts as none. Without a subtitle here, `build` makes one from the
  // lab's name and the period.
  return build(meta, { title: computerName ? `Collection statement of ${computerName} only` : 'Collection statement', sections });
}

type TimeOf = (instant: string) => string;

function summaryGroup({ title, lines, after = [], total }: SummaryGroup): TabularSection {
  const rows = [...lines, ...after];
  const item = ({ label }: SummaryLine) => label;
  // Only -1 changes the amount. A line without a sign is printed as it is, just like a line with
  // 1.
  const signed = ({ paise, sign }: SummaryLine) => (sign === -1 ? -paise : paise);
  if (!total) return section(title, rows, [left('Item', 4, item), amount('Amount', signed)]);
  // `amount` would add up the rows itself, including lines that have no sign, so `right` is used
  // to print the given total. It doesn't add "(Rs)" to its label, which is why the label contains
  // it.
  return summedSection(title, rows, [
    left('Item', 4, item, total.label),
    right('Amount (Rs)', 2, line => formatPaise(signed(line)), formatPaise(total.paise)),
  ]);
}

function invoices({ invoices }: CollectionStatement): TabularSection {
  // Filtering comes first, so that cancelled invoices are missing from the totals as well as from
  // the rows. Two valid invoices of 100,000 paise and a cancelled one give a net total of
  // 2,000.00.
  const standing = invoices.filter(({ cancelled }) => !cancelled);
  // Text columns need a total too, even an empty one. Without that argument, `left` returns a
  // column type that `summedSection` doesn't accept.
  return summedSection('Invoices', standing, [
    left('Invoice', 3, row => row.number, ''),
    left('Patient', 3, row => row.patientName, 'Total'),
    left('Client', 2, row => row.clientName ?? '', ''),
    left('Tests', 4, row => row.items.join(', '), ''),
    amount('Net', row => row.netPaise),
    amount('Received', row => row.receivedPaise),
    amount('Pending', row => row.pendingPaise),
    left('Staff', 2, row => row.staffName, ''),
  ]);
}

function pendingCollected({ pendingCollected }: CollectionStatement, timeOf: TimeOf): TabularSection {
  return summedSection('Pending collected', pendingCollected, [
    left('Invoice', 3, row => row.number, ''),
    left('Patient', 3, row => row.patientName, ''),
    left('Taken', 3, row => timeOf(row.takenAt), ''),
    left('Mode', 2, row => row.modeCode, ''),
    left('Older invoice', 2, row => (row.olderPatientInvoice ? 'Yes' : ''), 'Total'),
    amount('Cash', row => row.cashPaise),
    amount('Digital', row => row.digitalPaise),
  ]);
}

/**
 * Lists the statement's own cancellations, whatever the `cancelled` flags of its invoices say.
 * Their net total stands alone and isn't subtracted from the total under Invoices.
 */
function cancelled({ cancelled }: CollectionStatement, timeOf: TimeOf): TabularSection {
  return summedSection('Cancelled', cancelled, [
    left('Invoice', 3, row => row.number, ''),
    left('Patient', 3, row => row.patientName, ''),
    left('Cancelled', 3, row => timeOf(row.at), ''),
    left('Reason', 4, row => row.reason, 'Total'),
    amount('Net', row => row.netPaise),
  ]);
}

/**
 * There is no totals row, since adding up counts taken at different times would mean nothing. The
 * difference isn't calculated either: 1,000 paise expected and 900 counted print as 10.00 and
 * 9.00.
 */
function cashCounts(counts: CollectionStatement['counts'], timeOf: TimeOf): TabularSection {
  return section('Cash counts', counts, [
    left('At', 3, row => timeOf(row.at)),
    amount('Expected', row => row.expectedPaise),
    amount('Counted', row => row.countedPaise),
    left('Reason', 4, row => row.reason ?? ''),
    left('Counted by', 3, row => row.countedBy),
  ]);
}

/**
 * `section` ignores the total that `amount` offers, so the removals are listed without a sum. A
 * missing note becomes an empty cell.
 */
function cashRemoved(removals: CollectionStatement['removals'], timeOf: TimeOf): TabularSection {
  return section('Cash removed', removals, [
    left('At', 3, row => timeOf(row.at)),
    amount('Amount', row => row.amountPaise),
    left('Note', 5, row => row.note ?? ''),
    left('Removed by', 3, row => row.removedBy),
  ]);
}
