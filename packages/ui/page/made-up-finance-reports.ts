// The server's finance reports for three weeks of the made-up lab.
import type {
  DepartmentSales,
  DiscountLine,
  DiscountsAndRefunds,
  OutlabCosts,
  OutstandingReport,
  PaidOut,
  PriceAndCost,
  SalesFigures,
  SalesSummary,
  TurnaroundReport,
  UndoneLine,
} from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { idOf } from './made-up-lab.ts';
import { invoiceRow, STATEMENT } from './made-up-money.ts';

/**
 * Spread into the reports that state their period, so those share one range of 21 days.
 */
const DAYS = { from: '2026-11-01', to: '2026-11-21' };

/**
 * Most figures derive from the net amount: 60% cash, 30% UPI and 10% outstanding add up to it. For
 * 1_250_000 that is 750_000, 375_000 and 125_000, with a gross of 1_300_000. Overrides aren't
 * carried into the other figures, so a day without sales must also set gross and discount to 0.
 */
export const salesFigures = (netPaise: number, change: Partial<SalesFigures> = {}): SalesFigures => ({
  grossPaise: netPaise + 50_000,
  discountPaise: 50_000,
  cancellationsPaise: 0,
  netPaise,
  serviceChargePaise: 5000,
  taxPaise: 0,
  collectedByMode: { cash: netPaise * 0.6, upi: netPaise * 0.3 },
  refundedPaise: 0,
  outstandingPaise: netPaise * 0.1,
  ...change,
});

/**
 * The invoice ids count up from 1 in every group, so groups share ids: two invoices give 1 and 2,
 * three give 1, 2 and 3. With 0 the list is empty.
 */
const group = (key: string, label: string, figures: SalesFigures, invoices = 2) => ({
  key,
  label,
  figures,
  patientInvoiceIds: Array.from({ length: invoices }, (_, index) => idOf(index + 1)),
});

/**
 * The total must match the groups: 1_250_000 + 940_000 + 0 = 2_190_000, of which 60% is 1_314_000
 * in cash and 30% is 657_000 by UPI. The total also lists modes with 0 and a wallet amount that no
 * single day has.
 */
export const BY_DAY: SalesSummary = {
  groups: [
    group('2026-11-19', '19-Nov-2026', salesFigures(1_250_000)),
    group('2026-11-20', '20-Nov-2026', salesFigures(940_000, { refundedPaise: 120_000, cancellationsPaise: 35_000 }), 3),
    group('2026-11-21', '21-Nov-2026', salesFigures(0, { grossPaise: 0, discountPaise: 0, collectedByMode: {} }), 0),
  ],
  total: salesFigures(2_190_000, {
    collectedByMode: { cash: 1_314_000, card: 0, bank: 0, wallet: 12_050, upi: 657_000 },
    refundedPaise: 120_000,
    cancellationsPaise: 35_000,
  }),
};

/**
 * Reusing the total of BY_DAY works because 1_700_000 + 540_000 - 50_000 is also 2_190_000. A
 * change to one summary must keep both sums equal. The last group has a net amount below zero and
 * no invoices.
 */
const BY_CHANNEL: SalesSummary = {
  groups: [
    group('walk-in', 'Walk-in', salesFigures(1_700_000)),
    group('home', 'Home collection in Alappuzha, Kuttanad and Changanassery', salesFigures(540_000), 1),
    group('camp', 'Camp', salesFigures(-50_000, { collectedByMode: {}, refundedPaise: 50_000 }), 0),
  ],
  total: BY_DAY.total,
};

/**
 * The rows differ in how cost relates to sales. Microbiology costs 561_600 against sales of
 * 540_000, a loss, and two haematology tests have no cost. Immunology was sold only inside
 * packages, so it has 40 package tests, no sales of its own and a null cost, which isn't the same
 * as a cost of 0.
 */
const DEPARTMENTS: DepartmentSales = {
  ...DAYS,
  rows: [
    {
      code: 'BIO',
      name: 'Biochemistry',
      testCount: 1240,
      packageTestCount: 1312,
      salesPaise: 98_765_400,
      costPaise: 21_000_000,
      noCostCount: 0,
    },
    {
      code: 'HAE',
      name: 'Haematology',
      testCount: 310,
      packageTestCount: 0,
      salesPaise: 10_850_000,
      costPaise: 4_960_000,
      noCostCount: 2,
    },
    {
      code: 'MIC',
      name: 'Microbiology',
      testCount: 12,
      packageTestCount: 0,
      salesPaise: 540_000,
      costPaise: 561_600,
      noCostCount: 0,
    },
    { code: 'IMM', name: 'Immunology', testCount: 0, packageTestCount: 40, salesPaise: 0, costPaise: null, noCostCount: 0 },
    {
      code: 'PKG',
      name: 'Packages',
      testCount: 41,
      packageTestCount: 0,
      salesPaise: 6_150_000,
      costPaise: 4_000_000,
      noCostCount: 0,
    },
  ],
  discountPaise: 1_234_550,
};

/**
 * Note that map also passes the index and the array to idOf, so this short form holds only while
 * idOf uses just its first argument.
 */
const ids = (...numbers: number[]) => numbers.map(idOf);

/**
 * The counts come from the invoice numbers given: invoices 1 and 2 make two invoices and six
 * tests. There is no discount and everything is collected, so gross, net and collected are equal.
 */
const doctor = (patientInvoiceDoctor: string, netPaise: number, ...invoices: number[]) => ({
  patientInvoiceDoctor,
  patientInvoiceCount: invoices.length,
  testCount: invoices.length * 3,
  grossPaise: netPaise,
  discountPaise: 0,
  netPaise,
  collectedPaise: netPaise,
  patientInvoiceIds: ids(...invoices),
});

/**
 * Everything is on credit and nothing has been collected, so the balance equals the total and the
 * credit count equals the number of invoices.
 */
const client = (name: string, totalPaise: number, ...invoices: number[]) => ({
  client: name,
  totalPaise,
  discountPaise: 10_000,
  cashPaise: 0,
  creditPaise: totalPaise,
  collectedPaise: 0,
  balancePaise: totalPaise,
  cashDrawerCount: 0,
  creditCount: invoices.length,
  totalCount: invoices.length,
  patientInvoiceIds: ids(...invoices),
});

/**
 * The number becomes the last digit of both the invoice number and the minute, so 4 gives 04:34.
 * It must be a single digit, as 10 would make a time that can't be read.
 */
const discount = (number: number, change: Partial<DiscountLine> = {}): DiscountLine => ({
  patientInvoiceId: idOf(number),
  number: `R1-201126-0900-00${number}`,
  day: '2026-11-20',
  placedAt: `2026-11-20T04:3${number}:00.000Z`,
  patientName: 'Asha Pillai',
  items: ['CBC', 'TSH'],
  grossPaise: 100_000,
  discountPaise: 10_000,
  status: 'applied',
  reasonName: 'Senior citizen',
  note: null,
  givenBy: 'Meera Nair',
  decidedBy: null,
  ...change,
});

/**
 * One number serves as the id of both the record and its invoice. It also ends the minute, so it
 * must be a single digit here too: 5 gives 06:35.
 */
const undone = (number: number, change: Partial<UndoneLine> = {}): UndoneLine => ({
  kind: 'refund',
  id: idOf(number),
  patientInvoiceId: idOf(number),
  number: `R1-201126-1100-00${number}`,
  day: '2026-11-20',
  at: `2026-11-20T06:3${number}:00.000Z`,
  patientName: 'Ravi Menon',
  items: ['Lipid profile'],
  amountPaise: 45_000,
  paidBack: [{ mode: 'Cash', amountPaise: 45_000 }],
  owedBackPaise: 0,
  reason: 'Sample could not be taken',
  by: 'Meera Nair',
  ...change,
});

/**
 * The four discounts each have a different status, and only the approved and refused ones name who
 * decided. For the last cancellation, 45_000 paid back by default + 75_000 still owed back =
 * 120_000. The one before it has neither, so an amount alone doesn't mean that money has to go
 * back.
 */
export const DISCOUNTS_AND_REFUNDS: DiscountsAndRefunds = {
  ...DAYS,
  salesBeforeDiscountPaise: 2_240_000,
  salesPaise: 2_190_000,
  discounts: [
    discount(1),
    discount(2, {
      status: 'approved',
      discountPaise: 30_000,
      decidedBy: 'Suresh Panicker',
      note: 'Old patient of the lab, comes monthly',
    }),
    discount(3, {
      status: 'refused',
      discountPaise: 60_000,
      decidedBy: 'Suresh Panicker',
      items: ['CBC', 'TSH', 'ESR', 'HbA1c'],
    }),
    discount(4, { status: 'waiting', discountPaise: 25_000, reasonName: null }),
  ],
  undone: [
    undone(5),
    undone(6, { kind: 'cancellation', amountPaise: 80_000, paidBack: [], owedBackPaise: 0, reason: 'Entered twice' }),
    undone(7, {
      kind: 'cancellation',
      amountPaise: 120_000,
      owedBackPaise: 75_000,
      reason: 'The patient went to another hospital before the sample was taken',
    }),
  ],
};

/**
 * The slowest time is four times the median, so 12.5 gives 50. The check with && passes null
 * through instead of turning it into 0, so a row without a median has no slowest time either.
 */
const turnaroundRow = (name: string, late: number, medianMinutes: number | null) => ({
  name,
  withinTarget: 40,
  late,
  open: 3,
  noTarget: 1,
  medianMinutes,
  slowestMinutes: medianMinutes && medianMinutes * 4,
});

/**
 * Two rows and both breaches are called Glucose but differ in their figures, so a name can't serve
 * as a unique key. One breach is less than a minute late and has no reasons.
 */
export const TURNAROUND: TurnaroundReport = {
  byDepartment: [turnaroundRow('Haematology', 0, null), turnaroundRow('Biochemistry', 2, 12.5)],
  byTest: [turnaroundRow('Glucose', 0, 35), turnaroundRow('Glucose', 2, 48), turnaroundRow('TSH', 0, null)],
  sloBreaches: [
    { labTestId: idOf(31), testName: 'Glucose', minutesLate: 0.4, reasons: [] },
    { labTestId: idOf(32), testName: 'Glucose', minutesLate: 95, reasons: ['Analyser down', 'Sample drawn again'] },
  ],
};

/**
 * Price and cost are totals for all 12 sold: 420_000 is 35_000 each. The code is the first four
 * letters of the name in capitals, so a name like TSH is used whole.
 */
const sold = (number: number, name: string, pricePaise: number, costPaise: number, noCostCount = 0) => ({
  itemId: idOf(number),
  shortCode: name.slice(0, 4).toUpperCase(),
  name,
  count: 12,
  pricePaise,
  costPaise,
  noCostCount,
});

/**
 * The three tests cover a cost below, above and equal to the price. The last one also has three
 * without a cost.
 */
const PRICE_AND_COST: PriceAndCost = {
  ...DAYS,
  tests: [
    sold(41, 'Complete blood count', 420_000, 96_000),
    sold(42, 'Vitamin D, 25-hydroxy, by chemiluminescence', 1_200_000, 1_320_000),
    sold(43, 'TSH', 360_000, 360_000, 3),
  ],
  packages: [],
  discountPaise: 50_000,
};

/**
 * By default an outside lab has prices for all its tests and hasn't sent an invoice. Amounts
 * aren't tied together, so an override of one leaves the others alone.
 */
const outlab = (number: number, name: string, change: Partial<OutlabCosts['outlabs'][number]> = {}) => ({
  vendorId: idOf(number),
  name,
  testCount: 20,
  packageTestCount: 0,
  unpricedCount: 0,
  billedPaise: 900_000,
  aloneCostPaise: 400_000,
  costPaise: 400_000,
  invoices: [],
  ...change,
});

/**
 * The id is made from the amount, so two invoices with the same amount would share an id. The
 * period ends on the 15th, before the end of the report.
 */
export const outlabInvoice = (amountPaise: number, ourCostPaise: number) => ({
  id: idOf(amountPaise),
  invoiceNumber: 'SRL/81',
  periodFrom: DAYS.from,
  periodTo: '2026-11-15',
  amountPaise,
  ourCostPaise,
});

/**
 * The first lab invoiced 450_000 against our cost of 400_000, a difference of 50_000, the second
 * invoiced exactly our cost, and the third has no invoice and one test without a price. The loss
 * matches the vitamin D row of PRICE_AND_COST: 12 x 100_000 is 1_200_000 and 12 x 110_000 is
 * 1_320_000.
 */
export const OUTLAB_COSTS: OutlabCosts = {
  ...DAYS,
  salesPaise: 2_190_000,
  outlabs: [
    outlab(51, 'Periyar Reference Laboratory', { invoices: [outlabInvoice(450_000, 400_000)], packageTestCount: 5 }),
    outlab(52, 'Cochin Pathology', {
      invoices: [outlabInvoice(400_000, 400_000)],
      billedPaise: 0,
      aloneCostPaise: 0,
      packageTestCount: 20,
    }),
    outlab(53, 'Venad Diagnostics', { unpricedCount: 1, costPaise: 38_000 }),
  ],
  losses: [
    {
      testId: idOf(42),
      testName: 'Vitamin D, 25-hydroxy',
      vendorId: idOf(51),
      vendorName: 'Periyar Reference Laboratory',
      pricePaise: 100_000,
      costPaise: 110_000,
      count: 12,
    },
  ],
};

/**
 * The day and the recording time are separate fields, so an override of one doesn't move the
 * other.
 */
const payment = (number: number, change: Partial<PaidOut['lines'][number]> = {}) => ({
  id: idOf(number),
  day: '2026-11-20',
  recordedAt: '2026-11-20T06:30:00.000Z',
  payee: 'Ponnu Tea Stall',
  note: null,
  categoryName: 'Food',
  vendorName: null,
  modeCode: 'cash',
  modeName: 'Cash',
  drawer: false,
  amountPaise: 1000,
  enteredBy: 'Suresh Panicker',
  ...change,
});

/**
 * Payment 62 gives its time with an offset: 13:30 at +05:30 is 08:00 UTC, so times must be
 * compared as moments and not as text. Payment 63 is dated 12 November but keeps the default
 * recording time of 20 November.
 */
export const PAID_OUT: PaidOut = {
  ...DAYS,
  lines: [
    payment(61, { drawer: true, note: 'Tea and snacks for the evening shift' }),
    payment(62, {
      payee: 'Periyar Reference Laboratory',
      vendorName: 'Periyar Reference Laboratory',
      modeCode: 'bank',
      modeName: 'Bank transfer',
      amountPaise: 1_000_000,
      recordedAt: '2026-11-20T13:30:00.000+05:30',
    }),
    payment(63, {
      payee: 'KSEB',
      categoryName: 'Electricity',
      modeCode: 'cheque',
      modeName: 'Cheque',
      amountPaise: 820_000,
      day: '2026-11-12',
    }),
  ],
};

/**
 * A client who owes nothing by default. The spread is shallow, so an override of buckets must give
 * all four of them.
 */
const owing = (number: number, name: string, change: Partial<OutstandingReport[number]> = {}) => ({
  clientId: idOf(number),
  name,
  buckets: { current: 0, '1-month': 0, '2-months': 0, '3-plus': 0 },
  inHandPaise: 0,
  oldestUnpaidMonth: null,
  lastClientPaymentOn: null,
  ...change,
});

/**
 * The first client owes 250_000 + 125_000 + 1_200_000 = 1_575_000, with an empty bucket in
 * between. The second owes nothing and has 30_000 in hand.
 */
const OUTSTANDING: OutstandingReport = [
  owing(71, 'Kuttanad Health Centre', {
    buckets: { current: 250_000, '1-month': 125_000, '2-months': 0, '3-plus': 1_200_000 },
    oldestUnpaidMonth: '2026-06',
    lastClientPaymentOn: '2026-11-08',
  }),
  owing(72, 'Dr Varma’s Clinic', { inHandPaise: 30_000, lastClientPaymentOn: '2026-10-30' }),
];

/**
 * The two doctor rows add up to the same 2_190_000 as the sales summaries. Two clients have the
 * same name and differ in their invoices, so rows can't be told apart by name.
 */
export const REPORT_ANSWERS = {
  collectionStatement: { ...STATEMENT, invoices: [invoiceRow(1), invoiceRow(2)] },
  // Every grouping other than by day gets the summary by channel.
  salesSummary: ({ groupBy }) => (groupBy === 'day' ? BY_DAY : BY_CHANNEL),
  departmentSales: DEPARTMENTS,
  patientInvoiceDoctorPerformance: [doctor('No doctor', 1_400_000, 1, 2), doctor('Dr Lakshmi Iyer', 790_000, 3)],
  clientPerformance: [client('City Hospital', 300_000, 1), client('City Hospital', 200_000, 2)],
  testPerformance: [{ name: 'TSH', count: 4, amountPaise: 140_000, patientInvoiceIds: ids(1, 2) }],
  discountsAndRefunds: DISCOUNTS_AND_REFUNDS,
  turnaround: TURNAROUND,
  priceAndCost: PRICE_AND_COST,
  outlabCosts: OUTLAB_COSTS,
  paidOut: PAID_OUT,
  clientsOutstanding: OUTSTANDING,
} satisfies Answers;
