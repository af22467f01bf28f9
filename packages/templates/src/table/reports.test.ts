/*
 * Feeds small handmade records to the table functions and compares the finished cells, which are
 * formatted strings, with the expected rows and totals. Most groups have a factory that returns a
 * complete record, and a test overrides only the fields that it is about. Inputs are in paise and
 * cells in rupees, so 1_000 is expected as 10.00. Since toMatchObject ignores properties that
 * aren't listed but compares arrays at full length, a column that is added, removed or moved
 * breaks these tests. A few wide tables are also checked against tabularReportSchema.
 */
import {
  type DepartmentSales,
  type DiscountLine,
  type DiscountsAndRefunds,
  type OutlabCostRow,
  type OutlabCosts,
  type PaidOut,
  type SalesFigures,
  type TabularReport,
  tabularReportSchema,
  type UndoneLine,
} from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import { amount, left, summedSection, type TableMeta } from './build.ts';
import { discountsTable } from './discounts.ts';
import { outlabCostsTable } from './outlab-costs.ts';
import { outstandingTable } from './outstanding.ts';
import { paidOutTable } from './paid-out.ts';
import { paidBackText, refundsTable } from './refunds.ts';
import {
  clientTable,
  collectionByDayTable,
  departmentSalesTable,
  patientInvoiceDoctorTable,
  salesTable,
  testTable,
} from './sales.ts';
import { turnaroundTable } from './turnaround.ts';

/**
 * Shared by all tables here. The period is visible in the result: the department test expects its
 * subtitle to begin with it.
 */
const meta: TableMeta = { generatedAt: '2026-12-01T04:00:00Z', generatedBy: '', labName: '', period: 'Nov' };
const days = { from: '2026-11-01', to: '2026-11-30' };

/**
 * Reads the first section only. The result is undefined if there is no section, hence the optional
 * calls on it below.
 */
const labels = ({ sections: [first] }: TabularReport) => first?.columns.map(({ label }) => label);

// The type checker does half of this test: once the faulty call compiles, the directive above it
// becomes an error itself.
it('every column of a table with a totals row has a total', () => {
  const rows = [{ name: 'ESR', paise: 100 }];
  // @ts-expect-error The first column has no total, which a table with a totals row doesn't allow.
  const table = () => summedSection(null, rows, [left('Test', 4, row => row.name), amount('Net', row => row.paise)]);
  // At run time the call still works, and the totals row has a cell for each of the two columns.
  expect(table().totals).toHaveLength(2);
});

describe('sales', () => {
  // The default figures agree with each other: 1,000 - 100 - 50 = 850 net, and 850 less the 780
  // kept (500 + 300 - 20) leaves 70 outstanding. An override replaces a field as a whole, so a new
  // collectedByMode drops both default modes.
  const figures = (fields: Partial<SalesFigures> = {}): SalesFigures => ({
    grossPaise: 1_000,
    discountPaise: 100,
    cancellationsPaise: 50,
    netPaise: 850,
    serviceChargePaise: 30,
    taxPaise: 40,
    collectedByMode: { cash: 500, upi: 300 },
    refundedPaise: 20,
    outstandingPaise: 70,
    ...fields,
  });

  it('adds up the money collected in all payment modes', () => {
    const table = salesTable(
      { groups: [{ key: 'a', label: 'Walk-in', figures: figures(), patientInvoiceIds: [] }], total: figures() },
      meta,
    );
    // The eighth cell is the sum of the modes: 500 + 300 paise is 8.00. Refunds are not taken off
    // it here, but have the next cell.
    expect(table.sections).toMatchObject([
      { heading: null, rows: [['Walk-in', '10.00', '1.00', '0.50', '8.50', '0.30', '0.40', '8.00', '0.20', '0.70']] },
    ]);
  });

  it('has a column for every payment mode of the period, the common ones first', () => {
    // The modes are out of order and in mixed case, to show that the columns follow neither the
    // order of the keys nor their spelling.
    const total = figures({ collectedByMode: { wallet: 1, BANK: 2, cheque: 3, cash: 500 } });
    const day = { key: 'd', label: '01-Nov', figures: figures(), patientInvoiceIds: ['a', 'b'] };
    // The long name is there for the subtitle check at the end of this test.
    const labName = 'Kayal Diagnostics and Clinical Research Laboratories, Thiruvananthapuram';
    // The same day is passed twice, yet the totals expect 8.50 net and not 17.00, because the
    // amounts come from the given total. Only the invoice count is added up from the groups: 2 + 2
    // = 4.
    const table = collectionByDayTable({ groups: [day, day], total }, { ...meta, labName, period: '01-Nov-26 to 30-Nov-26' });
    // UPI has no column, although both days contain it: the columns come from the modes of the
    // total. Its 3.00 still counts in the day's collected amount, 5.00 + 3.00 - 0.20 = 7.80. In
    // the totals row that is 5.06 - 0.20 = 4.86.
    expect(labels(table)?.slice(3, 7)).toEqual(['CASH (Rs)', 'BANK (Rs)', 'CHEQUE (Rs)', 'WALLET (Rs)']);
    expect(table.sections).toMatchObject([
      {
        rows: [['01-Nov', '2', '8.50', '5.00', '0.00', '0.00', '0.00', '0.20', '0.50', '7.80', '0.70'], expect.anything()],
        totals: ['Total', '4', '8.50', '5.00', '0.02', '0.03', '0.01', '0.20', '0.50', '4.86', '0.70'],
      },
    ]);
    // The end of the period and the whole note about pending money must survive, however long the
    // lab's name is.
    expect(table.subtitle).toMatch(/ to 30-Nov-26 - Pending is .* the last day closed$/);
  });

  // Columns are given up as modes are added: Cancelled is gone with six modes, and Pending as well
  // with eight. Refunded has to stay, because Collected is the sum of the modes minus the refunds.
  it('can still be printed with many payment modes, without columns that are not part of the sum', () => {
    const modes = { cash: 1, upi: 1, card: 1, bank: 1, cheque: 1 };
    // Without groups the table has no day rows, which is enough here, since the columns depend on
    // the total.
    const tableOf = (collectedByMode: Record<string, number>) =>
      collectionByDayTable({ groups: [], total: figures({ collectedByMode }) }, meta);
    expect(labels(tableOf(modes))?.slice(-4)).toEqual(['Refunded (Rs)', 'Cancelled (Rs)', 'Collected (Rs)', 'Pending (Rs)']);
    const six = tableOf({ ...modes, wallet: 1 });
    expect(labels(six)?.slice(-4)).toEqual(['WALLET (Rs)', 'Refunded (Rs)', 'Collected (Rs)', 'Pending (Rs)']);
    const eight = tableOf({ ...modes, wallet: 1, voucher: 1, neft: 1 });
    expect(labels(eight)?.slice(-3)).toEqual(['WALLET (Rs)', 'Refunded (Rs)', 'Collected (Rs)']);
    // Comparing the error with undefined, and not just checking for success, makes a failing test
    // print what the schema rejected.
    for (const table of [six, eight]) expect(tabularReportSchema.safeParse(table).error).toBeUndefined();
  });

  // The code of a mode becomes a column label, so a code of 120 characters must not make the
  // report invalid.
  it('can be printed whatever the code of a payment mode', () => {
    const total = figures({ collectedByMode: { ['x'.repeat(120)]: 1 } });
    const table = collectionByDayTable({ groups: [], total }, meta);
    expect(tabularReportSchema.safeParse(table).error).toBeUndefined();
  });

  // Cash and credit add up to the total, 130 + 370 = 500, and 500 - 110 collected leaves the
  // balance of 390.
  const client = {
    client: 'Hill',
    totalPaise: 500,
    discountPaise: 20,
    cashPaise: 130,
    creditPaise: 370,
    collectedPaise: 110,
    balancePaise: 390,
    cashDrawerCount: 1,
    creditCount: 2,
    totalCount: 3,
    patientInvoiceIds: [],
  };
  const doctor = {
    patientInvoiceDoctor: 'Dr Anu',
    patientInvoiceCount: 2,
    testCount: 5,
    grossPaise: 500,
    discountPaise: 20,
    netPaise: 480,
    collectedPaise: 110,
    patientInvoiceIds: [],
  };
  const ofTest = { name: 'ESR', count: 2, amountPaise: 300, patientInvoiceIds: [] };

  // Each case holds a name for the test title, a finished table, its first row and its totals. The
  // tables are built while the tests are being collected, so an exception in one of these
  // functions stops the whole file and not a single case. The second client has a balance of -100,
  // which lowers the total: 3.90 - 1.00 = 2.90.
  it.each<[string, TabularReport, string[], string[]]>([
    [
      'client',
      clientTable([client, { ...client, balancePaise: -100 }], meta),
      ['Hill', '3', '5.00', '0.20', '1.30', '3.70', '1.10', '3.90'],
      ['Total', '6', '10.00', '0.40', '2.60', '7.40', '2.20', '2.90'],
    ],
    [
      'doctor',
      patientInvoiceDoctorTable([doctor, doctor], meta),
      ['Dr Anu', '2', '5', '5.00', '0.20', '4.80', '1.10'],
      ['Total', '4', '10', '10.00', '0.40', '9.60', '2.20'],
    ],
    ['test', testTable([ofTest, { ...ofTest, count: 7 }], meta), ['ESR', '2', '3.00'], ['Total', '9', '6.00']],
  ])('lists and sums each figure of a %s', (_, { sections: [section] }, first, totals) => {
    // Comparing both as a pair shows both in one failure, and a missing section fails the
    // comparison instead of throwing.
    expect([section?.rows[0], section?.totals]).toEqual([first, totals]);
  });

  // By default no cost is known, so a test has to set costPaise to get the cost columns.
  const department = (fields: Partial<DepartmentSales['rows'][number]>) => ({
    code: 'BIO',
    name: 'Biochemistry',
    testCount: 3,
    packageTestCount: 0,
    salesPaise: 9_000,
    costPaise: null,
    noCostCount: 0,
    ...fields,
  });

  it('shows costs by department only if at least one cost is known', () => {
    const without = departmentSalesTable({ ...days, rows: [department({})], discountPaise: 500 }, meta);
    expect(labels(without)).toEqual(['Department', 'Tests', 'Sales (Rs)', 'Share']);
    expect(without.subtitle).toBe('Nov - Prices as billed; invoice discounts of 5.00 are not on any line');

    // One known cost brings the cost and margin columns for all rows. Biochemistry earns (9,000 -
    // 6,000) / 9,000 = 33%. Pathology's unknown cost is printed as 0.00, and without sales it has
    // a dash for its margin.
    const rows = [department({ costPaise: 6_000, packageTestCount: 2 }), department({ name: 'Pathology', salesPaise: 0 })];
    expect(departmentSalesTable({ ...days, rows, discountPaise: 0 }, meta).sections).toMatchObject([
      {
        rows: [
          ['Biochemistry (+2 in packages)', '3', '90.00', '60.00', '33%', '100%'],
          ['Pathology', '3', '0.00', '0.00', '-', '0%'],
        ],
        totals: ['All departments', '6', '90.00', '60.00', '33%', '100%'],
      },
    ]);
  });
});

describe('discounts', () => {
  const discount = (fields: Partial<DiscountLine>): DiscountLine => ({
    patientInvoiceId: '',
    number: 'R1',
    day: '2026-11-01',
    placedAt: '2026-11-01T04:00:00Z',
    patientName: 'Anna',
    items: ['ESR', 'Urea'],
    grossPaise: 10_000,
    discountPaise: 1_000,
    status: 'applied',
    reasonName: null,
    note: null,
    givenBy: 'Binu',
    decidedBy: null,
    ...fields,
  });
  // Both tests below read this one table. The refused discount is the largest and stands in the
  // middle, so that wrongly counting it or not sorting would show.
  const table = discountsTable(
    {
      ...days,
      salesBeforeDiscountPaise: 0,
      salesPaise: 0,
      undone: [],
      discounts: [
        discount({ status: 'waiting', reasonName: 'Staff', note: 'cousin' }),
        discount({ status: 'refused', decidedBy: 'Meera', discountPaise: 9_000 }),
        discount({ status: 'approved', decidedBy: 'Anu' }),
      ],
    },
    meta,
  );

  // An approved discount counts for the person who decided, here Anu, and a waiting one for the
  // person who gave it, Binu. The refused 90.00 is missing from the total of 20.00.
  it('are counted for the person who allowed them, and refused ones for nobody', () => {
    expect(table.sections[0]).toMatchObject({
      rows: [
        ['Anu', '1', '10.00', '10%', '1'],
        ['Binu', '1', '10.00', '10%', '1'],
      ],
      totals: ['Total', '2', '20.00', '10%', '2'],
    });
  });

  // Here the refused discount is included and comes first with 90.00. The two discounts of 10.00
  // keep their order from the input.
  it('are all listed, the largest first', () => {
    expect(table.sections[1]?.rows).toEqual([
      ['01-Nov-2026', 'R1', 'Anna - ESR, Urea', '90.00', '90%', 'Refused', 'Meera'],
      ['01-Nov-2026', 'R1', 'Anna - ESR, Urea', '10.00', '10%', 'Staff - cousin - Waiting for approval', 'Binu'],
      ['01-Nov-2026', 'R1', 'Anna - ESR, Urea', '10.00', '10%', 'Approved above limit', 'Anu'],
    ]);
  });
});

describe('refunds and cancellations', () => {
  const undone = (fields: Partial<UndoneLine>): UndoneLine => ({
    kind: 'refund',
    id: '',
    patientInvoiceId: '',
    number: 'R1',
    day: '2026-11-08',
    at: '2026-11-08T09:00:00Z',
    patientName: 'Anna',
    items: ['ESR'],
    amountPaise: 5_000,
    paidBack: [{ mode: 'Cash', amountPaise: 5_000 }],
    owedBackPaise: 0,
    reason: 'not done',
    by: 'Anu',
    ...fields,
  });

  it('are listed newest first, even if their times have different UTC offsets', () => {
    // 14:00 at +05:30 is 08:30 UTC, which is before the default of 09:00 UTC. Compared as text,
    // 14:00 would wrongly count as newer.
    const report: DiscountsAndRefunds = {
      ...days,
      salesBeforeDiscountPaise: 0,
      salesPaise: 0,
      discounts: [],
      undone: [undone({ number: 'older', at: '2026-11-08T14:00:00+05:30' }), undone({ number: 'newer', kind: 'cancellation' })],
    };
    expect(refundsTable(report, meta).sections).toMatchObject([
      {
        rows: [
          ['08-Nov-2026', 'newer', 'Anna - ESR', 'Cancelled', '-50.00', 'Cash', 'not done', 'Anu'],
          ['08-Nov-2026', 'older', 'Anna - ESR', 'Refund', '-50.00', 'Cash', 'not done', 'Anu'],
        ],
        totals: ['Total', '', '', '', '-100.00', '', '', ''],
      },
    ]);
    // The empty list must be used as it is and not replaced by the report's own lines. Its total
    // has no minus sign, although amounts are negated in each row.
    expect(refundsTable(report, meta, []).sections[0]?.totals).toContain('0.00');
  });

  // With nothing paid back and nothing owed, only a cancellation says so. If both exist, the modes
  // come first and the open amount last.
  it.each([
    ['cancellation', [], 0, 'Not paid yet'],
    ['refund', [], 0, ''],
    ['cancellation', ['Cash', 'UPI'], 0, 'Cash, UPI'],
    ['cancellation', ['Cash'], 1_050, 'Cash, 10.50 still to pay back'],
  ] as const)('a %s paid back by %j with %i paise left shows %j', (kind, modes, owedBackPaise, text) => {
    // The amount for each mode can be anything, because the text names only the modes.
    expect(paidBackText({ kind, owedBackPaise, paidBack: modes.map(mode => ({ mode, amountPaise: 1 })) })).toBe(text);
  });
});

describe('outlab costs', () => {
  // Each pair after the name becomes one invoice, and no pairs means that the outlab hasn't sent
  // one. The cost in a pair is separate from the row's costPaise of 6,000.
  const outlab = (name: string, ...invoices: [amountPaise: number, ourCostPaise: number][]): OutlabCostRow => ({
    vendorId: '',
    name,
    testCount: 2,
    packageTestCount: 1,
    unpricedCount: 0,
    billedPaise: 10_000,
    aloneCostPaise: 4_000,
    costPaise: 6_000,
    invoices: invoices.map(([amountPaise, ourCostPaise]) => ({
      id: '',
      invoiceNumber: null,
      periodFrom: days.from,
      periodTo: days.to,
      amountPaise,
      ourCostPaise,
    })),
  });
  const tableOf = (...outlabs: OutlabCostRow[]) => {
    const losses: OutlabCosts['losses'] = [
      { testId: '', testName: 'AFP', vendorId: '', vendorName: 'North', pricePaise: 100, costPaise: 150, count: 3 },
    ];
    return outlabCostsTable({ ...days, salesPaise: 0, outlabs, losses }, meta).sections;
  };

  it('compare each outlab only with its own invoices', () => {
    // North's invoices of 55.00 are compared with the 50.00 stored with them and not with its full
    // cost of 60.00, which gives 5.00. South adds nothing to the invoice and difference totals.
    // AFP loses (100 - 150) x 3 = -150 paise, and its section has no totals row.
    expect(tableOf(outlab('North', [3_000, 3_000], [2_500, 2_000]), outlab('South'), outlab('West', [100, 100]))).toMatchObject([
      {
        rows: [
          ['North', '2', '100.00', '60.00', '55.00', '5.00', '60%', 'Differs'],
          ['South', '2', '100.00', '60.00', '', '', '60%', 'Not invoiced yet'],
          ['West', '2', '100.00', '60.00', '1.00', '0.00', '60%', 'Matched'],
        ],
        totals: ['All outlabs', '6', '300.00', '180.00', '56.00', '5.00', '60%', ''],
      },
      { rows: [['AFP', 'North', '1.00', '1.50', '3', '-1.50']], totals: null },
    ]);
  });

  // The invoice total is 0.00 here, but the difference has no amount, since nothing has been
  // compared yet.
  it('show no difference until an outlab has sent an invoice', () => {
    expect(tableOf(outlab('South'))[0]?.totals).toEqual(['All outlabs', '2', '100.00', '60.00', '0.00', '', '60%', '']);
  });
});

it('lists money paid out latest first, and sums it by kind', () => {
  const payment = (fields: Partial<PaidOut['lines'][number]>): PaidOut['lines'][number] => ({
    id: '',
    day: '2026-11-02',
    recordedAt: '2026-11-02T09:00:00Z',
    payee: 'Milma',
    note: null,
    categoryName: 'Tea',
    vendorName: null,
    modeCode: 'cash',
    modeName: 'Cash',
    drawer: true,
    amountPaise: 500,
    enteredBy: 'Anu',
    ...fields,
  });
  // 14:31 at +05:30 is 09:01 UTC, one minute after the first payment, so the second must come
  // above it. City Reagents keeps the default category, but its vendor name decides the kind.
  const lines = [
    payment({ payee: 'first' }),
    payment({ payee: 'second', recordedAt: '2026-11-02T14:31:00+05:30' }),
    payment({ payee: 'City Reagents', day: '2026-11-03', vendorName: 'City Reagents', drawer: false, amountPaise: 1_000 }),
    payment({ payee: 'KSEB', day: '2026-11-01', categoryName: 'Power', amountPaise: 1_000 }),
  ];
  // Each kind adds up to 10.00, Tea from two payments of 5.00, so the order by kind rests on the
  // names alone.
  expect(paidOutTable({ ...days, lines }, meta).sections).toMatchObject([
    {
      rows: [
        ['03-Nov-2026', 'City Reagents', '', 'Vendor payment', 'Cash', '10.00', 'Anu'],
        ['02-Nov-2026', 'second', '', 'Tea', 'Cash from the till', '5.00', 'Anu'],
        ['02-Nov-2026', 'first', '', 'Tea', 'Cash from the till', '5.00', 'Anu'],
        ['01-Nov-2026', 'KSEB', '', 'Power', 'Cash from the till', '10.00', 'Anu'],
      ],
      totals: ['Total', '', '', '', '', '30.00', ''],
    },
    {
      rows: [
        ['Power', '10.00'],
        ['Tea', '10.00'],
        ['Vendor payment', '10.00'],
      ],
    },
  ]);
});

it('adds up the debts of a client of all ages', () => {
  const buckets = { current: 100, '1-month': 200, '2-months': 0, '3-plus': 300 };
  const client = {
    clientId: '',
    name: 'Hill',
    buckets,
    inHandPaise: 50,
    oldestUnpaidMonth: '2026-08',
    lastClientPaymentOn: null,
  };
  // Each client owes 1.00 + 2.00 + 0.00 + 3.00 = 6.00. The 0.50 in hand doesn't reduce that.
  expect(outstandingTable([client, client], { ...meta, period: '' })).toMatchObject({
    subtitle: '',
    sections: [
      {
        rows: [['Hill', '1.00', '2.00', '0.00', '3.00', '6.00', '0.50', 'Aug 2026', ''], expect.anything()],
        totals: ['Total', '2.00', '4.00', '0.00', '6.00', '12.00', '1.00', '', ''],
      },
    ],
  });
});

it('shows how long tests took and which were late', () => {
  const row = { name: 'ESR', withinTarget: 5, late: 1, open: 0, noTarget: 2, medianMinutes: 41.6, slowestMinutes: null };
  const breach = { labTestId: '', testName: 'ESR', minutesLate: 12.4, reasons: ['Power cut', 'Repeated'] };
  // Minutes are rounded, 41.6 to 42 and 12.4 to 12, and an unknown time becomes a dash. A section
  // without rows keeps its place and heading.
  expect(turnaroundTable({ byTest: [row], byDepartment: [], sloBreaches: [breach] }, meta).sections).toMatchObject([
    { heading: 'By department', rows: [] },
    { heading: 'By test', rows: [['ESR', '5', '1', '0', '2', '42 min', '-']] },
    { heading: 'Late tests', rows: [['ESR', '12', 'Power cut; Repeated']] },
  ]);
});
