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

  it('trims the name of the payee', () => {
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
])('accepts %s', (_, schema, payload) => {
  expect(schema.parse(payload)).toStrictEqual(payload);
});

it('trims the contact fields of a vendor, and does not add missing ones', () => {
  const vendor = { id: ID, name: ' Reagents ', phone: null, note: null, retired: false, email: ' ' };
  expect(saveVendorRequestSchema.parse(vendor)).toStrictEqual({ ...vendor, name: 'Reagents', email: null });
});

it('a new rate names exactly one source', () => {
  const rate = { testId: ID, costPaise: 100, fromDay: DAY, note: null };
  expect(addTestSourceRateRequestSchema.parse({ ...rate, vendorId: ID })).toStrictEqual({ ...rate, vendorId: ID });
  expect(addTestSourceRateRequestSchema.safeParse({ ...rate, vendorId: ID, sourceId: ID }).success).toBe(false);
  expect(addTestSourceRateRequestSchema.safeParse(rate).success).toBe(false);
});

it.each([
  [0, false],
  [5000, true],
  [5001, false],
])('a list of %i rates is accepted: %s', (length, taken) => {
  const rows = Array(length).fill({ shortCode: 'HB', outlab: 'Metro', costPaise: 100, fromDay: DAY });
  expect(rateListRequestSchema.safeParse({ rows }).success).toBe(taken);
});

it.each([
  ['2025-01', true],
  ['2025-00', false],
  ['2025-13', false],
  ['2025-1', false],
])('a statement for the month %s is accepted: %s', (month, taken) => {
  expect(issueStatementRequestSchema.safeParse({ month, reason: null }).success).toBe(taken);
});

it('sales are summed up in one group by default', () => {
  expect(salesQuerySchema.parse({ from: DAY, to: DAY }).groupBy).toBe('none');
  expect(salesQuerySchema.safeParse({ from: DAY, to: DAY, groupBy: 'month' }).success).toBe(false);
  expect(salesQuerySchema.safeParse({ from: DAY, to: '2026-11-07' }).success).toBe(false);
});

it('accepts a closed month from an older server, without the field for separate late lines', () => {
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

it('accepts a collection statement from an older server, without the sum of payments on cancelled invoices', () => {
  const { summary } = collectionStatementSchema.shape;
  const { cancelledPaid: _, ...older } = Object.fromEntries(Object.keys(summary.shape).map(field => [field, 0]));
  const nothing = { cashPaise: 0, digitalPaise: 0 };
  const answer = { ...older, pendingCollected: { ...nothing, olderPatientInvoicesPaise: 0 }, patientRefunds: nothing };
  expect(summary.parse(answer)).toStrictEqual({ ...answer, cancelledPaid: nothing });
});
