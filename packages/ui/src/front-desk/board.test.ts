/*
 * Checks the order of invoices on the board, and how they are grouped, filtered and counted by
 * status.
 */
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../page/made-up-invoices.ts';
import { boardCounts, boardGroups, compareLines } from './board.ts';

const released = lineTest('HB', 'released');
const waiting = lineTest('TSH', 'waiting');

test('invoices are sorted by due time in any time zone, then by when they were billed', () => {
  // Invoice 2 is due at 12:30 UTC, the same moment as invoice 4, which comes first by its billing
  // time. Invoice 3 counts with its revised 13:00, not 12:00, so it follows both. Invoices 1 and 5
  // are given no due time and come last.
  const due = [
    invoiceLine(1),
    invoiceLine(2, { readyAt: '2026-11-08T18:00:00+05:30' }),
    invoiceLine(3, { readyAt: '2026-11-08T12:00:00Z', revisedReadyAt: '2026-11-08T13:00:00Z' }),
    invoiceLine(4, { readyAt: '2026-11-08T12:30:00Z', placedAt: at('08:00') }),
    invoiceLine(5, { placedAt: at('08:00') }),
  ];
  expect(due.sort(compareLines).map(({ dayNumber }) => dayNumber)).toEqual(['R1-004', 'R1-002', 'R1-003', 'R1-005', 'R1-001']);
});

test('the list and its counts leave out cancelled invoices', () => {
  const lines = [
    invoiceLine(1, { tests: [released] }),
    invoiceLine(2, { tests: [waiting] }),
    invoiceLine(3, { tests: [waiting], cancelled: true }),
    invoiceLine(4, { tests: [lineTest('HB', 'collected')] }),
  ];
  const shown = (filter: Parameters<typeof boardGroups>[1]) =>
    boardGroups(lines, filter).map(({ status, lines }) => [status, ...lines.map(({ dayNumber }) => dayNumber)]);
  expect(shown(null)).toEqual([
    ['waiting', 'R1-002'],
    ['ready', 'R1-001'],
    ['in-the-lab', 'R1-004'],
  ]);
  expect(shown('waiting')).toEqual([['waiting', 'R1-002']]);
  // A status without invoices gets no group, while `boardCounts` still lists it with 0.
  expect(shown('handed-over')).toEqual([]);
  expect(boardCounts(lines)).toEqual({ waiting: 1, ready: 1, 'in-the-lab': 1, 'handed-over': 0 });
});
