/*
 * Checks that amounts and percentages survive formatting and parsing without losing a paisa, that
 * doubtful input gives null instead of a guess, and that an invoice's status text and colour
 * agree. Amounts are whole paise and percentages whole basis points.
 */
import { expect, test } from 'vitest';
import {
  formatPercent,
  formatRupees,
  parsePercent,
  parseRupees,
  paymentStatus,
  paymentStatusTone,
  rupeesInput,
  signedText,
} from './money-text.ts';

// Paise appear only if the amount isn't whole rupees: 123_450 leaves 50 after division by 100, so
// it gets two decimals.
test.each([
  [0, '₹0'],
  [5, '₹0.05'],
  [123_450, '₹1,234.50'],
  [12_345_678, '₹1,23,456.78'],
  [1_000_000_000, '₹1,00,00,000'],
  [-50_000, '-₹500'],
])('%i paise are shown as %s', (paise, text) => {
  expect(formatRupees(paise)).toBe(text);
});

// A comma before one or two final digits counts as a decimal comma, so "₹ 1,250,50" is refused,
// while "1,23,456.5" passes. At most nine digits may precede the point.
test.each<[string, number | null]>([
  [' ₹ 1,23,456.5 ', 12_345_650],
  ['0', 0],
  ['1.1', 110],
  // 1.15 × 100 gives 114.99999999999999, so multiplying and rounding down would lose a paisa.
  ['1.15', 115],
  ['999999999.99', 99_999_999_999],
  ...['', 'abc', '-5', '+5', '1.234', '12.', '.5', '5₹', '₹₹5', '1234567890', '१२', '95,5', '₹ 1,250,50'].map(
    text => [text, null] as [string, null],
  ),
])('the typed text "%s" is read as %s paise', (text, paise) => {
  expect(parseRupees(text)).toBe(paise);
});

test.each([0, 50_000, 42_050, 42_005, 99_999_999_999])(
  'an amount box filled with %i paise is read back as the same amount',
  paise => {
    expect(parseRupees(rupeesInput(paise))).toBe(paise);
    expect(rupeesInput(paise)).not.toContain(',');
  },
);

// "100.01" fits the pattern but gives 10_001, which is above the limit of 10_000.
test.each<[string, number | null]>([
  ['12.5 %', 1250],
  ['100.00', 10_000],
  ['0', 0],
  ['8.1', 810],
  ...['100.01', '101', '%10', '1,5', '-1', '1.234', ''].map(text => [text, null] as [string, null]),
])('the typed percentage "%s" is read as %s basis points', (text, basisPoints) => {
  expect(parsePercent(text)).toBe(basisPoints);
});

test('percentages and signed amounts are formatted', () => {
  expect([1000, 1250, 3333, 1, 0].map(formatPercent)).toEqual(['10%', '12.5%', '33.33%', '0.01%', '0%']);
  expect([0, 5000, -50_000].map(signedText)).toEqual(['—', '+₹50', '\u2212₹500']);
});

const PAID = {
  cancelled: false,
  clientPays: false,
  refundDuePaise: 0,
  balanceDuePaise: 0,
  discountStatus: 'none',
} as const;

// The first condition that applies wins: cancelled, on account, refund due, then balance due. That
// is why a cancelled invoice with a balance reads just "Cancelled".
test.each([
  [{ ...PAID, cancelled: true, refundDuePaise: 35_000 }, 'Cancelled, refund due ₹350', 'late'],
  [{ ...PAID, cancelled: true, balanceDuePaise: 100 }, 'Cancelled', 'neutral'],
  [{ ...PAID, clientPays: true }, 'On account', 'info'],
  [{ ...PAID, refundDuePaise: 100, balanceDuePaise: 100 }, 'Refund due ₹1', 'late'],
  [{ ...PAID, balanceDuePaise: 35_000, discountStatus: 'pending' }, '₹350 due (provisional)', 'soon'],
  [{ ...PAID, balanceDuePaise: 35_000, discountStatus: 'refused' }, '₹350 due', 'soon'],
  [PAID, 'Paid', 'ok'],
] as const)('an invoice with %o is shown as "%s"', (state, words, tone) => {
  expect([paymentStatus({ state }), paymentStatusTone({ state })]).toEqual([words, tone]);
});
