/*
 * Checks two short wordings against tables of cases: a patient's age and sex, and the button that
 * leads to an invoice's payments.
 */
import { expect, test } from 'vitest';
import { cancellation, invoice, invoiceView, payment } from '../../../page/made-up-invoice-view.ts';
import { shortAgeSex } from './invoice-card.tsx';
import { moneyStep } from './money-step.ts';

// The last case has held set to false and expects null instead of a text made from its age of 0.
test.each([
  [37, 'years', 'female', true, '37 F'],
  [4, 'months', 'female', true, '4 m F'],
  [6, 'days', 'male', true, '6 d M'],
  [0, 'years', 'other', false, null],
] as const)('a patient of %i %s, %s, is shown as %s', (value, unit, sex, held, words) => {
  expect(shortAgeSex({ age: { value, unit }, sex, held })).toBe(words);
});

// The made-up invoice comes to ₹350, so two payments of ₹350 leave 700 - 350 = ₹350 to refund. The
// button is the main one just where money has to be taken or given back.
test.each([
  ['nothing is paid', invoiceView(), 'Take ₹350', true],
  ['all is paid', invoiceView(invoice(), [payment(1, 350)]), 'Open invoice', false],
  ['it was paid twice', invoiceView(invoice(), [payment(1, 350), payment(2, 350)]), 'Refund ₹350', true],
  ['it was cancelled unpaid', invoiceView(invoice(), [cancellation(1, 'Left')]), 'Open invoice', false],
  ['a client pays it', invoiceView(invoice({ clientPays: true })), 'Open invoice', false],
] as const)('if %s, the button to the invoice’s payments says %s', (_, view, label, isMain) => {
  expect(moneyStep(view.state)).toEqual({ label, isMain });
});
