// The sales reports as tables: in total, and by day, doctor, client, test and department.
import {
  type ClientReport,
  type DepartmentSales,
  type PatientInvoiceDoctorReport,
  type SalesFigures,
  type SalesSummary,
  TABLE_COLUMNS_MAX,
  type TabularReport,
  type TestReport,
} from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { formatPaise } from '../page/index.ts';
import { amount, build, count, left, right, type SummedColumn, summedSection, type TableMeta } from './build.ts';
import { percentOf } from './formats.ts';

/** All money that was collected, before refunds are subtracted. */
export const collectedPaise = ({ collectedByMode }: SalesFigures): number => sum(Object.values(collectedByMode), paise => paise);

/**
 * One entry of the summary's groups, such as a day or a tag. The type is taken from the contract,
 * so it changes along with it.
 */
type SalesGroup = SalesSummary['groups'][number];

/**
 * Returns a function that makes a table column for one kind of amount, such as the discount. The column shows this amount for
 * each group, and its total.
 */
function figureOf(total: SalesFigures) {
  // The total cell is formatted here from `total`, and the group cells later, one for each row.
  // `paiseOf` is used for both, so it must depend on nothing but the figures it is given. Adding
  // up the groups instead would count an invoice with two tags twice.
  return (label: string, paiseOf: (figures: SalesFigures) => number): SummedColumn<SalesGroup> =>
    right(`${label} (Rs)`, 2, ({ figures }) => formatPaise(paiseOf(figures)), formatPaise(paiseOf(total)));
}

/** An invoice with two tags is in two groups, so the sum of the groups isn't the total. */
export const SALES_BY_TAG_NOTE = 'The total counts every invoice once, also those with several tags or none';

/** `note` is printed below the title. */
export function salesTable({ groups, total }: SalesSummary, meta: TableMeta, note?: string): TabularReport {
  // "Collected" is the amount before refunds here, with the refunds in a column of their own. The
  // table by day subtracts them, so the two columns of that name differ once there is a refund.
  const figure = figureOf(total);
  return build(meta, {
    title: 'Sales summary',
    note,
    sections: [
      summedSection(null, groups, [
        left('Group', 3, group => group.label, 'Total'),
        figure('Gross', figures => figures.grossPaise),
        figure('Discount', figures => figures.discountPaise),
        figure('Cancelled', figures => figures.cancellationsPaise),
        figure('Net', figures => figures.netPaise),
        figure('Service', figures => figures.serviceChargePaise),
        figure('Tax', figures => figures.taxPaise),
        figure('Collected', collectedPaise),
        figure('Refunded', figures => figures.refundedPaise),
        figure('Unpaid', figures => figures.outstandingPaise),
      ]),
    ],
  });
}

/**
 * The position in this list is the rank of a mode. Entries must be in lower case, because
 * `modesOf` lowers a code before it looks it up here.
 */
const MODE_ORDER = ['cash', 'upi', 'card', 'bank'];

/** Returns the payment modes, common ones first. Letter case is ignored, since a lab may have added a mode as "CASH". */
export function modesOf({ collectedByMode }: SalesFigures): string[] {
  const place = (code: string) => {
    // An unknown mode gives -1, which would sort it before cash. It gets the rank 4 instead,
    // behind the last known mode.
    const known = MODE_ORDER.indexOf(code.toLowerCase());
    return known < 0 ? MODE_ORDER.length : known;
  };
  // Modes of equal rank are sorted by name: wallet, CASH, cheque and upi become CASH, upi, cheque,
  // wallet. The codes are returned as they were typed, since callers use them as keys of
  // `collectedByMode`.
  return Object.keys(collectedByMode).sort((a, b) => place(a) - place(b) || a.localeCompare(b));
}

/**
 * The columns for payment modes come from the total, so all days share them. A day on which a mode
 * wasn't used shows 0 for it.
 */
export function collectionByDayTable({ groups, total }: SalesSummary, meta: TableMeta): TabularReport {
  const figure = figureOf(total);
  // These four columns are kept in constants because they may be left out below. `includes`
  // compares objects by identity, so the table and the list of columns to drop must hold the very
  // same ones.
  const invoices = count('Invoices', (group: SalesGroup) => group.patientInvoiceIds.length);
  const sales = figure('Sales', figures => figures.netPaise);
  const cancelled = figure('Cancelled', figures => figures.cancellationsPaise);
  const pending = figure('Pending', figures => figures.outstandingPaise);
  const columns = [
    left('Day', 2, (group: SalesGroup) => group.label, 'Total'),
    invoices,
    sales,
    ...modesOf(total).map(code => figure(code.toUpperCase(), ({ collectedByMode }) => collectedByMode[code] ?? 0)),
    figure('Refunded', figures => figures.refundedPaise),
    cancelled,
    figure('Collected', figures => collectedPaise(figures) - figures.refundedPaise),
    pending,
  ];
  // A table with too many columns can't be printed or saved. So columns that aren't part of the sum "Collected" make room for the
  // payment modes.
  const leftOut = [cancelled, invoices, pending, sales].slice(0, Math.max(0, columns.length - TABLE_COLUMNS_MAX));
  // Columns go in the order of that list: two too many cost the table "Cancelled" and "Invoices".
  // At most four can go, so the day, the modes, "Refunded" and "Collected" stay. Filtering keeps
  // the order of the rest.
  const fitting = columns.filter(column => !leftOut.includes(column));
  return build(meta, {
    title: 'Collection by day',
    note: 'Pending is what was owed when each day closed; its total, when the last day closed',
    sections: [summedSection(null, groups, fitting)],
  });
}

/**
 * Tells readers why gross less discount need not give net. With two invoices of Rs 500, one of
 * them cancelled and Rs 50 of tax on the other, gross is 1,000 and net is 550.
 */
export const SALES_BY_DOCTOR_NOTE =
  'Invoices and gross include cancelled ones; net does not, but includes service charge and tax';

/**
 * The report is a plain list of rows without a total of its own, so no total is handed to the
 * columns, unlike with `figureOf`.
 */
export function patientInvoiceDoctorTable(report: PatientInvoiceDoctorReport, meta: TableMeta): TabularReport {
  return build(meta, {
    title: 'Sales by doctor',
    note: SALES_BY_DOCTOR_NOTE,
    sections: [
      summedSection(null, report, [
        left('Doctor', 4, row => row.patientInvoiceDoctor, 'Total'),
        count('Invoices', row => row.patientInvoiceCount),
        count('Tests', row => row.testCount),
        amount('Gross', row => row.grossPaise),
        amount('Discount', row => row.discountPaise),
        amount('Net', row => row.netPaise),
        amount('Collected', row => row.collectedPaise),
      ]),
    ],
  });
}

/**
 * Total and discount cover different invoices, so adding them doesn't give the amount before
 * discounts once an invoice was cancelled.
 */
export const SALES_BY_CLIENT_NOTE =
  'Invoices and discount include cancelled ones; total does not, but includes service charge and tax';

export function clientTable(report: ClientReport, meta: TableMeta): TabularReport {
  return build(meta, {
    title: 'Sales by client',
    note: SALES_BY_CLIENT_NOTE,
    sections: [
      summedSection(null, report, [
        left('Client', 4, row => row.client, 'Total'),
        count('Invoices', row => row.totalCount),
        amount('Total', row => row.totalPaise),
        amount('Discount', row => row.discountPaise),
        amount('Cash', row => row.cashPaise),
        amount('Credit', row => row.creditPaise),
        amount('Collected', row => row.collectedPaise),
        amount('Balance', row => row.balancePaise),
      ]),
    ],
  });
}

export const SALES_BY_TEST_NOTE = 'Prices as billed; discounts are not taken off';

export function testTable(report: TestReport, meta: TableMeta): TabularReport {
  return build(meta, {
    title: 'Sales by test',
    note: SALES_BY_TEST_NOTE,
    sections: [
      summedSection(null, report, [
        left('Test', 6, row => row.name, 'Total'),
        count('Count', row => row.count),
        amount('Amount', row => row.amountPaise),
      ]),
    ],
  });
}

/**
 * The discount appears only in the note, since it belongs to whole invoices and can't be assigned
 * to a department.
 */
export function departmentSalesTable({ rows, discountPaise }: DepartmentSales, meta: TableMeta): TabularReport {
  const allSales = sum(rows, ({ salesPaise }) => salesPaise);
  // An unknown cost counts as 0, here as well as in the columns "Cost" and "Margin".
  const allCosts = sum(rows, ({ costPaise }) => costPaise ?? 0);
  // The margin in the totals row is worked out from the summed amounts, not averaged. Sales of
  // 1,000 and 3,000 with costs of 400 and 2,400 have margins of 60% and 20%, but together (4,000 -
  // 2,800) / 4,000 = 30%.
  const margin = (salesPaise: number, costPaise: number | null) => percentOf(salesPaise - (costPaise ?? 0), salesPaise);
  const costColumns: SummedColumn<DepartmentSales['rows'][number]>[] = [
    amount('Cost', row => row.costPaise ?? 0),
    right('Margin', 1, row => margin(row.salesPaise, row.costPaise), margin(allSales, allCosts)),
  ];
  // The columns for costs are left out if no costs are known.
  const withCost = rows.some(({ costPaise }) => costPaise !== null);
  // The total share also goes through `percentOf` instead of being a fixed text, so a report
  // without sales is handled the same way in its rows and its totals.
  return build(meta, {
    title: 'Sales by department',
    note: `Prices as billed; invoice discounts of ${formatPaise(discountPaise)} are not on any line`,
    sections: [
      summedSection(null, rows, [
        left(
          'Department',
          4,
          ({ name, packageTestCount }) => (packageTestCount > 0 ? `${name} (+${packageTestCount} in packages)` : name),
          'All departments',
        ),
        count('Tests', row => row.testCount),
        amount('Sales', row => row.salesPaise),
        ...(withCost ? costColumns : []),
        right('Share', 1, row => percentOf(row.salesPaise, allSales), percentOf(allSales, allSales)),
      ]),
    ],
  });
}
