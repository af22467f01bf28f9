/*
 * Checks how waiting tasks are loaded, ordered, counted and put into words. A fake `api` answers
 * with fixed data, and `read` passes it to `readWaiting` with a fixed day. Single methods can be
 * replaced to make one kind fail while the others still answer.
 */
import type { CashMismatch, DiscountRequest } from '@orvane/contracts';
import { expect, test } from 'vitest';
import type { DayRange } from '../finance/report-days.ts';
import { discountAmount, discountText, readWaiting, waitingCount } from './waiting-items.ts';

const TODAY = '2026-11-08';

/**
 * Placed at 04:30 UTC unless `change` says otherwise.
 */
const request = (change: Partial<DiscountRequest> = {}): DiscountRequest => ({
  patientInvoiceId: 'invoice',
  number: 'R1-081126-1432-007',
  patientName: 'Asha Pillai',
  items: ['CBC'],
  grossPaise: 180_000,
  discountPaise: 36_000,
  requestedBy: 'Meera Chirakkal',
  reasonName: 'Staff family',
  note: null,
  placedAt: '2026-11-08T04:30:00.000Z',
  ...change,
});

/**
 * The expected cash is fixed at ₹4,800, so `countedPaise` alone decides between short and over:
 * 455,000 − 480,000 = −25,000 paise, which is ₹250 short.
 */
const mismatch = (countedPaise: number): CashMismatch => ({
  id: 'count',
  at: '2026-11-08T12:30:00.000Z',
  countedPaise,
  expectedPaise: 480_000,
  reason: null,
  countedBy: 'Meera Chirakkal',
  checkedBy: null,
  labComputerInvoiceCode: 'R1',
});

const line = (...tests: [labTestId: string, stage: string][]) => ({
  tests: tests.map(([labTestId, stage]) => ({ labTestId, stage })),
});

const api = {
  // Given newest first, so the order must come from sorting. 09:00 at +05:30 is 03:30 UTC, before
  // the other request's 04:30 UTC, although its text would sort after it. Comparing the strings
  // would fail here.
  listDiscountRequests: async () => [
    request({ patientName: 'Later' }),
    request({ patientName: 'Earlier', placedAt: '2026-11-08T09:00:00.000+05:30' }),
  ],
  // Test `b` is also among the open invoices below and `c` is already released, so `a`, `b` and
  // `d` remain: 3 results to approve.
  workInvoiceList: async () => ({ lines: [line(['a', 'submitted'], ['b', 'submitted']), line(['c', 'released'])] }),
  openWorkInvoices: async () => [line(['b', 'submitted'], ['d', 'submitted'])],
  // Gives mismatches only for exactly yesterday and today. Any other range gives an empty list,
  // and the cash titles expected below would be missing.
  cashMismatches: async ({ from, to }: DayRange) =>
    from === '2026-11-07' && to === TODAY ? [mismatch(455_000), mismatch(600_000)] : [],
  pendingCatalogTestUpdateReviewCount: async () => 1,
} as unknown as Parameters<typeof readWaiting>[0];

const read = (kinds: Parameters<typeof readWaiting>[1], change: object = {}) =>
  readWaiting({ ...api, ...change }, kinds, async () => TODAY);

test('discounts are listed last and oldest first, and a test on two lists counts once', async () => {
  const items = await read(['discount', 'result', 'cash', 'catalog']);
  expect(items.map(item => 'title' in item && item.title)).toEqual([
    '3 results to approve',
    'Cash count short by ₹250',
    'Cash count over by ₹1,200',
    '1 test update to review',
    'Earlier',
    'Later',
  ]);
  // 3 results, 2 cash counts, 1 test update and 2 discounts. A shared item adds its `count`, the
  // others add 1 each.
  expect(waitingCount(items)).toBe(8);
});

test('a kind of task that can’t be loaded shows an error, and the other kinds are still listed', async () => {
  // The code is passed as the error's message, and the texts expected below depend on it being
  // recognised there.
  const refuse = (code: string) => async () => {
    throw new Error(code);
  };
  const items = await read(['discount', 'result', 'cash', 'catalog'], {
    listDiscountRequests: refuse('OFFLINE'),
    cashMismatches: refuse('NEEDS_ONLINE_LOGIN'),
    pendingCatalogTestUpdateReviewCount: refuse('INTERNAL'),
  });
  // `INTERNAL` has no text of its own and gets the general one. The failed discounts keep their
  // place at the end.
  expect(items.map(item => ('problem' in item ? item.problem : item.title))).toEqual([
    '3 results to approve',
    'Log in online to see cash mismatches.',
    'Test updates could not be read. Try again soon.',
    'Discount requests need a connection.',
  ]);
  // Items with a problem add nothing, so only the 3 results count.
  expect(waitingCount(items)).toBe(3);
});

test('a discount request is described in words', () => {
  // The share is worked out in hundredths of a percent: 36,000 × 10,000 / 180,000 = 2,000, shown
  // as 20%. This keeps the half in 12.5% below.
  expect(discountAmount(request())).toBe('₹360 off ₹1,800 (20%)');
  expect(discountAmount({ discountPaise: 15_000, grossPaise: 120_000 })).toBe('₹150 off ₹1,200 (12.5%)');
  // A gross amount of zero leaves out the percentage, which would need a division by zero.
  expect(discountAmount({ discountPaise: 0, grossPaise: 0 })).toBe('₹0 off ₹0');
  expect(discountText(request({ note: 'Told by the manager' }))).toBe(
    'Staff family · Told by the manager · asked by Meera Chirakkal',
  );
  expect(discountText(request({ reasonName: null, note: '' }))).toBe('asked by Meera Chirakkal');
});
