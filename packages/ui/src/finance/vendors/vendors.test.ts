/*
 * Checks the calculations behind the vendors page without rendering it: filtering and totals,
 * ledger rows with their running balances, the previous month, and the order of statement lines.
 * Small builders fill in a complete vendor or ledger line, so that each test names only the fields
 * it depends on. Amounts are in paise, 100 to the rupee.
 */
import type { VendorBalance, VendorTab } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { totalOwed } from '../account-list.tsx';
import { owedAside } from '../owed-text.ts';
import { monthBefore } from './amount-form.tsx';
import { isVoidedLine, ledgerRows, lineDetails, type VendorLine, vendorFigures } from './ledger-rows.ts';
import { sortOutlabLinesNewestFirst } from './outlab-statement.tsx';
import { categoryFilterOptions, listedVendors, type VendorsView, vendorPill } from './vendor-list.ts';

/**
 * The name doubles as the id, so names must differ within a list.
 */
const vendor = (name: string, owedPaise: number, change: Partial<VendorBalance> = {}): VendorBalance => ({
  id: name,
  name,
  categoryId: 'supplier',
  categoryName: 'Supplier',
  categoryKey: null,
  owedPaise,
  ...change,
});
/**
 * Two vendors owe the same 90,000, which shows that ties are put in order by name. The negative
 * balance is an advance paid to the vendor.
 */
const VENDORS = [
  vendor('Metro Lab', 120_000, { retired: true }),
  vendor('Cochin Care', 90_000),
  vendor('Alpha Lab', 90_000, { categoryId: 'outlab', categoryName: 'Outlab' }),
  vendor('Press', -50_000),
];
const VIEW: VendorsView = { words: '', show: 'all', categoryId: null, order: 'owed' };

// `all` leaves out retired vendors, while `owed` includes them if they are owed money and drops
// advances. The search ignores case and outer spaces. A category that no vendor has is ignored
// instead of emptying the list.
test.each<[Partial<VendorsView>, string[]]>([
  [{}, ['Alpha Lab', 'Cochin Care', 'Press']],
  [{ show: 'owed' }, ['Metro Lab', 'Alpha Lab', 'Cochin Care']],
  [{ show: 'retired' }, ['Metro Lab']],
  [{ show: 'owed', words: ' LAB ', order: 'name' }, ['Alpha Lab', 'Metro Lab']],
  [{ categoryId: 'outlab' }, ['Alpha Lab']],
  [{ categoryId: 'left by its last vendor' }, ['Alpha Lab', 'Cochin Care', 'Press']],
])('the filters %o list the vendors %j', (view, names) => {
  expect(listedVendors(VENDORS, { ...VIEW, ...view }).map(({ name }) => name)).toEqual(names);
});

test('an advance to one vendor doesn’t reduce the total owed to others, and retired vendors count in the total', () => {
  // 120,000 + 90,000 + 90,000 = 300,000. The advance of 50,000 to Press isn't taken off.
  expect([totalOwed(VENDORS), owedAside(-50_000)]).toEqual([300_000, 'Advance ₹500']);
  // Metro Lab is both retired and owed money, and `Retired` wins. An advance gets no pill.
  expect(VENDORS.map(one => vendorPill(one)?.label)).toEqual(['Retired', 'Owed', 'Owed', undefined]);
  // Supplier counts 2, not 3, because the retired Metro Lab isn't listed under `all`.
  expect(categoryFilterOptions(VENDORS, 'all').map(({ label, count }) => [label, count])).toEqual([
    ['Supplier', 2],
    ['Outlab', 1],
  ]);
  // Both of these vendors are suppliers, and a single category leaves nothing to choose between.
  expect(categoryFilterOptions(VENDORS.slice(0, 2), 'all')).toEqual([]);
});

const line = (kind: VendorLine['kind'], amountPaise: number, change: Partial<VendorLine> = {}): VendorLine => ({
  id: `${kind} ${amountPaise}`,
  kind,
  day: '2026-10-20',
  amountPaise,
  note: null,
  voided: false,
  invoiceNumber: null,
  periodFrom: null,
  periodTo: null,
  late: false,
  reversal: false,
  ...change,
});
/**
 * `owedPaise` is 777 on purpose: no sum of the lines gives it, so a 777 in a result must come from
 * the server's balance.
 */
const TAB: VendorTab = {
  id: '',
  name: '',
  owedPaise: 777,
  broughtForwardPaise: 0,
  lines: [
    line('vendor-invoice', 1000, { invoiceNumber: '118', note: 'Kits' }),
    line('vendor-invoice', 400, { voided: true, voidReason: 'Wrong vendor' }),
    line('vendor-payment', 300, { late: true }),
    line('vendor-invoice', 200, { reversal: true, voidReason: 'Typed twice' }),
    line('vendor-payment', 50, { reversal: true }),
  ],
  notInvoiced: null,
};
const OCTOBER = { from: '2026-10-01', to: '2026-10-31' };

test('a line voided after its month was closed can’t be voided again', () => {
  const invoice = line('vendor-invoice', 900);
  const voided = { ...invoice, voidReason: 'Typed twice' };
  expect(isVoidedLine(invoice, [invoice])).toBe(false);
  // The reversal keeps the invoice's id through the spread, which is how the two are matched.
  expect(isVoidedLine(invoice, [invoice, { ...invoice, reversal: true }])).toBe(true);
  // The void is recorded on a day outside the shown range.
  expect(isVoidedLine(voided, [voided])).toBe(true);
  expect(lineDetails(voided)).toBe('Invoice received · Voided later: Typed twice');
});

test('a ledger’s balances start from the opening balance, skip voided lines and include late voids', () => {
  // Rows run from newest to oldest, so read the balances upwards: 0 + 1000 = 1000, the voided 400
  // is skipped, − 300 = 700, − 200 = 500, + 50 = 550. The range ended before today, so the top row
  // uses this sum and not the server's 777.
  const rows = ledgerRows(TAB, OCTOBER, '2026-11-10');
  expect(rows.map(row => [row.details, row.debitPaise, row.creditPaise, row.balancePaise])).toEqual([
    ['Balance on 31 Oct 2026', undefined, undefined, 550],
    ['Voided: Payment', 50, undefined, 550],
    ['Voided: Invoice received · Typed twice', undefined, 200, 500],
    ['Payment · Late · for 20 Oct', undefined, 300, 700],
    ['Invoice received · Voided: Wrong vendor', 400, undefined, undefined],
    ['Invoice received · No 118 · Kits', 1000, undefined, 1000],
    ['Brought forward', undefined, undefined, 0],
  ]);
  // The second and third figures are net of late voids: invoices 1000 − 200 = 800 (₹8) and
  // payments 300 − 50 = 250 (₹2.50).
  expect(vendorFigures(TAB).map(({ value }) => value)).toEqual(['₹7.77', '₹8', '₹2.50', '₹0']);
});

test('the current balance comes from the server, and an unknown balance stays unknown', () => {
  const { broughtForwardPaise: _, ...unknown } = TAB;
  // Here today is the last day of the range, so the top row shows the server's balance. Without a
  // brought-forward amount, the other six rows have nothing to count from.
  const balances = ledgerRows(unknown, OCTOBER, OCTOBER.to).map(row => row.balancePaise);
  expect(balances).toEqual([777, ...Array(6).fill(undefined)]);
});

test('the month before a day is a whole month, even across the new year', () => {
  expect(monthBefore('2026-11-10')).toEqual({ ...OCTOBER, name: 'October 2026' });
  expect(monthBefore('2027-01-01')).toEqual({ from: '2026-12-01', to: '2026-12-31', name: 'December 2026' });
});

test('a statement lists the newest day first, and sorts each day by character code', () => {
  const sent = (patientInvoiceDay: string, patientName: string, testName: string) => ({
    labTestId: `${patientInvoiceDay} ${patientName} ${testName}`,
    patientInvoiceId: '',
    patientInvoiceNumber: '',
    patientInvoiceDay,
    patientName,
    testId: '',
    testName,
    costPaise: null,
    patientInvoiceCancelled: false,
  });
  // Upper-case letters come before lower-case ones by character code, so Zara precedes anil. A
  // language-aware sort would turn them round.
  const lines = [
    sent('2026-10-01', 'anil', 'TSH'),
    sent('2026-10-02', 'anil', 'TSH'),
    sent('2026-10-02', 'Zara', 'TSH'),
    sent('2026-10-02', 'Zara', 'CBC'),
  ];
  expect(sortOutlabLinesNewestFirst(lines).map(({ labTestId }) => labTestId)).toEqual([
    '2026-10-02 Zara CBC',
    '2026-10-02 Zara TSH',
    '2026-10-02 anil TSH',
    '2026-10-01 anil TSH',
  ]);
});
