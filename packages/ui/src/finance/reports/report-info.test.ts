/*
 * Checks which reports each combination of rights opens, and in which order.
 */
import { expect, test } from 'vitest';
import { reportsFor } from './report-info.ts';

/**
 * Written out again instead of imported, so that a changed name or order in the code makes the
 * test fail.
 */
const SALES = ['Collection statement', 'Sales', 'Discounts and refunds', 'Turnaround'];
const COSTS = ['Price and cost', 'Outlab costs'];

// Rights left out of a row count as not granted.
test.each([
  ['reads the finance reports', { salesView: true }, SALES],
  ['only approves results', { salesView: false }, ['Turnaround']],
  [
    'sees costs and clients but no sales',
    { salesView: false, costsView: true, clientsView: true },
    ['Turnaround', ...COSTS, 'Clients owed by age'],
  ],
  [
    'may see all',
    { salesView: true, costsView: true, clientsView: true },
    [...SALES, ...COSTS, 'Money paid out', 'Clients owed by age'],
  ],
])('a user who %s gets the right reports in the right order', (_, rights, reports) => {
  expect(reportsFor(rights)).toEqual(reports);
});
