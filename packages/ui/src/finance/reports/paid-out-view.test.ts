/*
 * Checks that the tiles of the paid-out report group payments by mode whatever the case of the
 * bank code.
 */
import { expect, test } from 'vitest';
import { PAID_OUT } from '../../../page/made-up-finance-reports.ts';
import { paidOutFigures } from './paid-out-view.tsx';

test('a payment by bank transfer is recognised with the built-in code "bank" and with a lab’s own code "BANK"', () => {
  // Changes nothing but the mode code, so 10,000 + 8,200 + 10 still makes 18,210.
  const inCapitals = PAID_OUT.lines.map(line => ({ ...line, modeCode: line.modeCode === 'bank' ? 'BANK' : line.modeCode }));
  const figures = paidOutFigures(inCapitals).map(({ label, value, detail }) => `${label}: ${value}, ${detail}`);
  expect(figures).toEqual([
    'Paid out: ₹18,210, 3 payments',
    'Bank transfer: ₹10,000, 1 payment',
    'UPI, card and other: ₹8,200, 1 payment',
    'Cash: ₹10, ₹10 from the till, counted in Cash',
  ]);
});
