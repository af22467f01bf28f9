/*
 * Checks the order of the lines from `ledgerLines`, the stored entry attached to each, and their
 * React keys. The made-up lines and entries share ids through `idOf`, which is how a server line
 * finds its entry.
 */
import { expect, test } from 'vitest';
import { entry, line } from '../../../page/made-up-day-book.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { ledgerLines } from './ledger-lines.ts';

const DAY = '2026-11-08';
/**
 * The number serves as details, ref and balance, so each result row shows which line it came from.
 */
const expense = (number: number) => line('expense', `${number}`, -35_000, { refs: [idOf(number)], balancePaise: number });

test('a day lists the lines not sent yet, then the server’s lines from the newest to the oldest, then the voided ones', () => {
  const report = {
    days: [
      { day: '2026-11-07', lines: [expense(1)] },
      { day: DAY, lines: [expense(2), expense(3)] },
    ],
    voided: [{ ...expense(4), day: DAY, reason: 'Typed twice' }],
  };
  // Entry 6 is for a day that the report doesn't have. That day still gets its place, before 8
  // November.
  const unsent = [entry(5, '5'), entry(6, '6', { labBusinessDay: '2026-11-09' }), entry(7, '7')];
  // Entry 4 is held too, but its voided line is expected without an entry, so it can't be
  // corrected.
  const lines = ledgerLines(report, unsent, [entry(2, '2'), entry(4, '4'), ...unsent]);
  expect(lines.map(({ kind, line, balancePaise, entry }) => [kind, line.details, balancePaise, entry?.payee])).toEqual([
    ['unsent', '6', 0, '6'],
    ['unsent', '5', 0, '5'],
    ['unsent', '7', 0, '7'],
    ['server', '3', 3, undefined],
    ['server', '2', 2, '2'],
    ['voided', '4', 0, undefined],
    ['server', '1', 1, undefined],
  ]);
});

test('every line has its own key, an entry’s key doesn’t change when it is sent, and a second line for an entry is kept', () => {
  const late = line('sale', 'Sales paid by patients', 100, { refs: ['invoice'], late: { belongsDay: '2026-10-20' } });
  const keysOf = (lines: (typeof late)[], unsent = [entry(2, 'Tea')]) =>
    ledgerLines({ days: [{ day: DAY, lines }], voided: [{ ...expense(2), day: DAY, reason: '' }] }, unsent, []).map(
      ({ key }) => key,
    );
  const keys = keysOf([late, expense(1), late, expense(2), expense(2)], []);
  // Five server lines and one voided line make six keys, although two sales lines and two expense
  // lines repeat.
  expect(new Set(keys).size).toBe(6);
  // The second call has entry 2 as unsent. Its key must be among the first call's keys, where the
  // server already lists it.
  expect(keys).toEqual(expect.arrayContaining(keysOf([late, late])));
});
