import { describe, expect, it } from 'vitest';
import { cashDrawerCountedSchema } from './cash-drawer.ts';
import { issueStatementRequestSchema } from './client-balances.ts';
import { collectionStatementSchema } from './collection-statement.ts';
import { closedMonthSchema } from './day-book.ts';
import { salesQuerySchema } from './sales-reports.ts';
import { addTestSourceRateRequestSchema, rateListRequestSchema } from './test-costs.ts';
import { saveVendorRequestSchema, vendorInvoiceReceivedSchema, vendorOpeningBalanceSetSchema } from './vendors.ts';
import { voucherEntryRecordedSchema } from './voucher-entries.ts';

const ID = '00000000-0000-0000-0000-000000000001';
const DAY = '2026-11-08';

describe('an expense', () => {
  const expense = {
    kind: 'expense',
    labBusinessDay: DAY,
    categoryId: ID,
    payee: 'Electricity board',
    amountPaise: 1,
    modeCode: 'cash',
    drawer: true,
    note: '',
    vendorId: null,
  };

  it('names its payee without the spaces around it', () => {
    expect(voucherEntryRecordedSchema.parse({ ...expense, payee: `  ${'x'.repeat(120)} ` }).payee).toBe('x'.repeat(120));
  });

  it.each([
    ['a payee of spaces', { payee: '   ' }],
    ['a payee of 121 units', { payee: 'x'.repeat(121) }],
    ['nothing paid', { amountPaise: 0 }],
    ['a note of two lines', { note: 'a\nb' }],
  ])('is refused with %s', (_, fields) => {
    expect(voucherEntryRecordedSchema.safeParse({ ...expense, ...fields }).success).toBe(false);
  });
});

it.each([
  [
    'a drawer that should hold less than nothing',
    cashDrawerCountedSchema,
    { expectedPaise: -100, countedPaise: 0, reason: null, checkedById: null, labBusinessDay: DAY },
  ],
  ['a vendor who was owed nothing', vendorOpeningBalanceSetSchema, { vendorId: ID, asOf: DAY, amountPaise: 0, note: null }],
  [
    'a vendor charge without its optional fields',
    vendorInvoiceReceivedSchema,
    { vendorId: ID, labBusinessDay: DAY, amountPaise: 1, note: null },
  ],
])('records %s', (_, schema, payload) => {
  expect(schema.parse(payload)).toStrictEqual(payload);
});

it('saves a vendor with contact fields tidied, absent ones left out', () => {
  const vendor = { id: ID, name: ' Reagents ', phone: null, note: null, retired: false, email: ' ' };
  expect(saveVendorRequestSchema.parse(vendor)).toStrictEqual({ ...vendor, name: 'Reagents', email: null });
});

it('adds a rate for exactly one place', () => {
  const rate = { testId: ID, costPaise: 100, fromDay: DAY, note: null };
  expect(addTestSourceRateRequestSchema.parse({ ...rate, vendorId: ID })).toStrictEqual({ ...rate, vendorId: ID });
  expect(addTestSourceRateRequestSchema.safeParse({ ...rate, vendorId: ID, sourceId: ID }).success).toBe(false);
  expect(addTestSourceRateRequestSchema.safeParse(rate).success).toBe(false);
});

it.each([
  [0, false],
  [5000, true],
  [5001, false],
])('takes a rate list of %i rows: %s', (length, taken) => {
  const rows = Array(length).fill({ shortCode: 'HB', outlab: 'Metro', costPaise: 100, fromDay: DAY });
  expect(rateListRequestSchema.safeParse({ rows }).success).toBe(taken);
});

it.each([
  ['2025-01', true],
  ['2025-00', false],
  ['2025-13', false],
  ['2025-1', false],
])('issues a statement for the month %s: %s', (month, taken) => {
  expect(issueStatementRequestSchema.safeParse({ month, reason: null }).success).toBe(taken);
});

it('sums sales up as one group unless asked otherwise', () => {
  expect(salesQuerySchema.parse({ from: DAY, to: DAY }).groupBy).toBe('none');
  expect(salesQuerySchema.safeParse({ from: DAY, to: DAY, groupBy: 'month' }).success).toBe(false);
  expect(salesQuerySchema.safeParse({ from: DAY, to: '2026-11-07' }).success).toBe(false);
});

it('reads a closed month of an older server, which kept no late lines apart', () => {
  const closed = {
    month: '2026-10',
    closedAt: '2026-11-02T04:00:00Z',
    closedBy: ID,
    closedByName: 'Asha',
    accounts: [],
    resultPaise: -5,
    late: [],
    lateVoided: [],
  };
  expect(closedMonthSchema.parse(closed)).toStrictEqual({ ...closed, lateApart: [] });
});

it('reads a collection statement of an older server, which did not tell payments on cancelled invoices apart', () => {
  const { summary } = collectionStatementSchema.shape;
  const { cancelledPaid: _, ...older } = Object.fromEntries(Object.keys(summary.shape).map(field => [field, 0]));
  const nothing = { cashPaise: 0, digitalPaise: 0 };
  const answer = { ...older, pendingCollected: { ...nothing, olderPatientInvoicesPaise: 0 }, patientRefunds: nothing };
  expect(summary.parse(answer)).toStrictEqual({ ...answer, cancelledPaid: nothing });
});
