/*
 * Checks `withBand` with invoice 2 in both lists: the day's copy, with 5 paise due, must win and
 * come after invoice 1 of the band.
 */
import { expect, test } from 'vitest';
import { invoiceLine } from '../../page/made-up-invoices.ts';
import { withBand } from './invoice-reads.ts';

test('an invoice that is both in the day’s list and among the unfinished ones is listed once, as the day’s list has it', () => {
  const lines = withBand([invoiceLine(2, { balanceDuePaise: 5 }), invoiceLine(3)], [invoiceLine(1), invoiceLine(2)]);
  expect([lines.map(({ dayNumber }) => dayNumber), lines[1]?.balanceDuePaise]).toEqual([['R1-001', 'R1-002', 'R1-003'], 5]);
});
