import { expect, test } from 'vitest';
import { PAID_OUT } from '../../../page/made-up-finance-reports.ts';
import { paidOutFigures } from './paid-out-view.tsx';

test('a bank transfer is one whether the lab began with its mode or added it, in capitals', () => {
  const inCapitals = PAID_OUT.lines.map(line => ({ ...line, modeCode: line.modeCode === 'bank' ? 'BANK' : line.modeCode }));
  const figures = paidOutFigures(inCapitals).map(({ label, value, detail }) => `${label}: ${value}, ${detail}`);
  expect(figures).toEqual([
    'Paid out: ₹18,210, 3 payments',
    'Bank transfer: ₹10,000, 1 payment',
    'UPI, card and other: ₹8,200, 1 payment',
    'Cash: ₹10, ₹10 from the till, counted in Cash',
  ]);
});
