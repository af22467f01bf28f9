/*
 * Checks the payment rules of the counter without rendering anything, and how a discount is put
 * into words. Typed amounts are texts in rupees, while totals and sent amounts are numbers in
 * paise.
 */
import { expect, test } from 'vitest';
import { COUNTER_SETUP } from '../../../page/made-up-counter.ts';
import { discountText, NO_DISCOUNT } from './discount.ts';
import {
  addPayment,
  createPaymentWithoutAmount,
  followTotal,
  type PaymentLine,
  patientPaymentsToSend,
  sumPayments,
} from './payment-lines.ts';

/**
 * A null amount stands for one the user hasn't typed. It starts as 'old', so a case fails if
 * `followTotal` leaves the earlier text in place.
 */
const line = (modeCode: string, amount: string | null): PaymentLine => ({
  modeCode,
  amount: amount ?? 'old',
  amountEdited: amount !== null,
});

// With 400 typed of 1000, the first untyped line gets 600 and the next stays empty. 700 typed of
// 600 leaves less than nothing, so no amount is filled in. The unreadable 'x' counts as 0, which
// leaves the full 600.
test.each<[(string | null)[], number | null, string[]]>([
  [[null], 100_000, ['1000']],
  [[null], 42_050, ['420.50']],
  [[null], null, ['']],
  [['400', null, null], 100_000, ['400', '600', '']],
  [['600', null], 60_000, ['600', '']],
  [['700', null], 60_000, ['700', '']],
  [['x', null], 60_000, ['x', '600']],
])('with the typed amounts %o and a total of %s, the amounts are %o', (typed, total, amounts) => {
  expect(
    followTotal(
      typed.map(amount => line('cash', amount)),
      total,
    ).map(({ amount }) => amount),
  ).toEqual(amounts);
});

test('if the lab offers no payment mode, the whole total is still owed', () => {
  const noModes = { paymentModes: COUNTER_SETUP.paymentModes.map(mode => ({ ...mode, hidden: true })) };
  const untouched = followTotal([createPaymentWithoutAmount(noModes)], 100_000);
  // Without a mode, a line is neither filled in nor counted, even if 400 was typed.
  expect([untouched[0]?.amount, sumPayments(untouched), sumPayments([line('', '400')])]).toEqual(['', 0, 0]);
});

test('adding a payment keeps the other amounts, and selects a mode that is not used yet', () => {
  const one = followTotal([createPaymentWithoutAmount(COUNTER_SETUP)], 100_000);
  const two = addPayment(one, COUNTER_SETUP);
  expect(two).toEqual([
    { modeCode: 'cash', amount: '1000', amountEdited: true },
    { modeCode: 'upi', amount: '', amountEdited: false },
  ]);
  // The fourth payment finds no unused mode and falls back to the usual one, cash.
  const modes = addPayment(addPayment(two, COUNTER_SETUP), COUNTER_SETUP).map(({ modeCode }) => modeCode);
  expect(modes).toEqual(['cash', 'upi', 'card', 'cash']);
});

test('only payments with a mode and an amount are sent, and none if an amount is invalid', () => {
  // The line without a mode is dropped before amounts are checked, so its 'x' doesn't block the
  // rest.
  const lines = [line('cash', '350'), line('upi', ' '), line('card', '0'), line('', 'x'), line('upi', '20.50')];
  expect(patientPaymentsToSend(lines)).toEqual([
    { modeCode: 'cash', amountPaise: 35_000 },
    { modeCode: 'upi', amountPaise: 2050 },
  ]);
  expect(patientPaymentsToSend([...lines, line('card', '1.234')])).toBeNull();
});

test.each([
  [{ value: ' 10 ' }, '10%'],
  [{ value: '10%', reasonCode: 'camp' }, '10% · Health camp'],
  [{ kind: 'amount', value: '1200', reasonCode: 'gone' }, '₹1,200'],
  [{ kind: 'amount', value: 'x' }, '₹x'],
] as const)('the discount %o is shown as "%s"', (typed, text) => {
  expect(discountText({ ...NO_DISCOUNT, ...typed }, COUNTER_SETUP)).toBe(text);
});
