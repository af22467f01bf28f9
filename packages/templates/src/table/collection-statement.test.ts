/*
 * Checks the tables and summary figures of the collection statement against one small set of data.
 * `rowsOf` runs the whole table builder and indexes the sections by heading, so that the tests
 * compare printed text. The signs of the summary lines are checked on the summary functions
 * directly, before anything is formatted.
 */
import { type CollectionStatement, tabularReportSchema } from '@orvane/contracts';
import { expect, it } from 'vitest';
import type { TableMeta } from './build.ts';
import { collectionStatementTable, statementHeadline, statementSummaryGroups } from './collection-statement.ts';

/**
 * No time zone is set, so times are printed in `DEFAULT_TIME_ZONE`. The expected times rely on it
 * being five and a half hours ahead of UTC: 09:35 UTC becomes 3:05 pm.
 */
const meta: TableMeta = { generatedAt: '2026-11-09T04:00:00Z', generatedBy: '', labName: '', period: '08-Nov-2026' };

/**
 * These amounts depend on each other. Cash: 100,000 + 10,000 + 20,000 - 30,000 - 0 + 500 =
 * 100,500. Online: 50,000 + 4,000 + 6,000 - 2,000 = 58,000, which is also `onlineTotalPaise` minus
 * the digital refunds.
 */
const summary: CollectionStatement['summary'] = {
  patientInvoiceCount: 3,
  netPaise: 300_000,
  discountPaise: 5_000,
  serviceChargePaise: 1_000,
  taxPaise: 500,
  creditPaise: 70_000,
  cashAtInvoicingPaise: 100_000,
  onlineAtInvoicingPaise: 50_000,
  cancelledPaid: { cashPaise: 10_000, digitalPaise: 4_000 },
  pendingMarkedPaise: 9_000,
  pendingCollected: { cashPaise: 20_000, digitalPaise: 6_000, olderPatientInvoicesPaise: 7_000 },
  stillUnpaidPaise: 8_000,
  onlineTotalPaise: 60_000,
  patientRefunds: { cashPaise: 30_000, digitalPaise: 2_000 },
  drawerExpensesPaise: 0,
  drawerIncomePaise: 500,
  outsideDrawerExpensesPaise: 1_500,
  netCashPaise: 100_500,
};

const invoice = (fields: Partial<CollectionStatement['invoices'][number]>) => ({
  patientInvoiceId: '',
  number: 'R1-081126-0900-001',
  patientName: 'Anna',
  clientName: null,
  items: ['Glucose', 'Lipid profile'],
  totalPaise: 100_000,
  discountPaise: 0,
  netPaise: 100_000,
  receivedPaise: 60_000,
  pendingPaise: 40_000,
  staffName: 'Anu',
  placedAt: '2026-11-08T03:30:00Z',
  credit: false,
  cancelled: false,
  ...fields,
});

/**
 * One of the three invoices is cancelled, so only two may be listed under Invoices. The Cancelled
 * section still stays empty, because it reads the `cancelled` list and not the flag.
 */
const statement: CollectionStatement = {
  invoices: [invoice({}), invoice({ cancelled: true }), invoice({ clientName: 'City Clinic', pendingPaise: 0 })],
  pendingCollected: [
    {
      patientPaymentId: '',
      patientInvoiceId: '',
      number: 'R1-071126-0900-002',
      patientName: 'Binu',
      takenAt: '2026-11-08T09:35:00Z',
      modeCode: 'upi',
      olderPatientInvoice: true,
      cashPaise: 0,
      digitalPaise: 6_000,
    },
  ],
  cancelled: [],
  summary,
  counts: [],
  removals: [],
};

const rowsOf = (of: CollectionStatement) =>
  Object.fromEntries(collectionStatementTable(of, meta).sections.map(({ heading, rows, totals }) => [heading, { rows, totals }]));

it('the signed lines of a group add up to its total', () => {
  for (const { title, lines, total } of statementSummaryGroups(summary)) {
    // Groups without a total are skipped. A line without a sign counts as 0, so forgetting the
    // sign of a nonzero amount breaks the sum. The title is compared as well, so that a failure
    // shows which group is wrong.
    if (total) expect([title, lines.reduce((sum, { paise, sign = 0 }) => sum + sign * paise, 0)]).toEqual([title, total.paise]);
  }
  expect(statementHeadline(summary)).toContainEqual(['Net online', { paise: 58_000 }]);
});

// The drawer expenses are 0 with a negative sign, which is -0 in JavaScript, and the row must
// still read 0.00.
it('prints every figure, and money out as a negative amount', () => {
  expect(rowsOf(statement)).toMatchObject({
    Summary: {
      rows: [['Invoices', '3'], ['Net billed', '3,000.00'], ['Net cash', '1,005.00'], expect.anything(), expect.anything()],
    },
    'Cash in the drawer': {
      rows: expect.arrayContaining([
        ['Refunds', '-300.00'],
        ['Drawer expenses', '0.00'],
        ['Drawer income', '5.00'],
      ]),
      totals: ['Net cash', '1,005.00'],
    },
    'Still owed': { rows: expect.arrayContaining([['Expenses paid outside the drawer', '15.00']]), totals: null },
  });
});

it('lists valid invoices, later payments and cancelled invoices', () => {
  expect(rowsOf(statement)).toMatchObject({
    Invoices: {
      rows: [
        ['R1-081126-0900-001', 'Anna', '', 'Glucose, Lipid profile', '1,000.00', '600.00', '400.00', 'Anu'],
        ['R1-081126-0900-001', 'Anna', 'City Clinic', 'Glucose, Lipid profile', '1,000.00', '600.00', '0.00', 'Anu'],
      ],
      totals: ['', 'Total', '', '', '2,000.00', '1,200.00', '400.00', ''],
    },
    'Pending collected': {
      rows: [['R1-071126-0900-002', 'Binu', '08-Nov-2026 3:05 pm', 'upi', 'Yes', '0.00', '60.00']],
      totals: ['', '', '', '', 'Total', '0.00', '60.00'],
    },
    Cancelled: { rows: [], totals: ['', '', '', 'Total', '0.00'] },
  });
});

it('shows cash counts and removals only if there were any', () => {
  expect(Object.keys(rowsOf(statement))).not.toContain('Cash counts');
  const at = { id: '', labComputerId: '', at: '2026-11-08T15:30:00Z' };
  const counted = rowsOf({
    ...statement,
    counts: [{ ...at, expectedPaise: 1_000, countedPaise: 900, reason: null, countedBy: 'Anu', checkedBy: null }],
    removals: [{ ...at, amountPaise: 500, note: 'Bank', removedBy: 'Meera' }],
  });
  expect(counted).toMatchObject({
    'Cash counts': { rows: [['08-Nov-2026 9:00 pm', '10.00', '9.00', '', 'Anu']] },
    'Cash removed': { rows: [['08-Nov-2026 9:00 pm', '5.00', 'Bank', 'Meera']] },
  });
});

it('shortens the list of tests of an invoice if it does not fit in a cell', () => {
  // 70 names of 28 characters and 69 separators of 2 make 2,098 characters, more than a cell may
  // hold.
  const items = Array.from({ length: 70 }, () => 'A test of twenty-eight signs');
  const table = collectionStatementTable({ ...statement, invoices: [invoice({ items })] }, meta);
  expect(table.sections.find(({ heading }) => heading === 'Invoices')?.rows[0]?.[3]).toMatch(/^A test.*…$/);
  // Comparing the error itself makes a failed run print what the schema rejected.
  expect(tabularReportSchema.safeParse(table).error).toBeUndefined();
});
