/*
 * Checks the date rules behind the report picker with plain strings. Today is always passed in, so
 * the results don't depend on the clock.
 */
import { expect, test } from 'vitest';
import {
  changeUnit,
  customFocus,
  dayFocus,
  focusRange,
  monthFocus,
  rangeProblem,
  shiftMonth,
  startFocus,
} from './report-days.ts';

const TODAY = '2026-11-20';

// Each row is checked twice: the start value must give the focus, and that focus must give the
// range. A whole month, or the current month up to today, is recognised as a month, even a
// February of 29 days.
test.each([
  [undefined, { kind: 'month', month: '2026-11' }, '2026-11-01', TODAY],
  ['2026-11-09', { kind: 'day', day: '2026-11-09' }, '2026-11-09', '2026-11-09'],
  ['2026-11-21', { kind: 'day', day: TODAY }, TODAY, TODAY],
  [{ from: '2026-10-01', to: '2026-10-31' }, { kind: 'month', month: '2026-10' }, '2026-10-01', '2026-10-31'],
  [{ from: '2024-02-01', to: '2024-02-29' }, { kind: 'month', month: '2024-02' }, '2024-02-01', '2024-02-29'],
  [{ from: '2026-11-01', to: TODAY }, { kind: 'month', month: '2026-11' }, '2026-11-01', TODAY],
  [{ from: '2026-10-05', to: '2026-10-05' }, { kind: 'day', day: '2026-10-05' }, '2026-10-05', '2026-10-05'],
  [
    { from: '2026-10-01', to: '2026-10-09' },
    { kind: 'custom', from: '2026-10-01', to: '2026-10-09' },
    '2026-10-01',
    '2026-10-09',
  ],
] as const)('given %o, the date picker starts with %o', (start, focus, from, to) => {
  expect(startFocus(TODAY, start)).toEqual(focus);
  expect(focusRange(focus, TODAY)).toEqual({ from, to });
});

test('changing between day, month and custom range keeps as much of the selection as possible', () => {
  const month = startFocus(TODAY);
  const custom = customFocus({ from: '2026-09-20', to: '2026-10-09' }, TODAY);
  expect(changeUnit(month, 'day', TODAY)).toEqual({ kind: 'day', day: TODAY });
  expect(changeUnit(month, 'custom', TODAY)).toEqual({ kind: 'custom', from: '2026-11-01', to: TODAY });
  // The old range runs from September into October, and its last day decides the month.
  expect(changeUnit(custom, 'month', TODAY)).toEqual({ kind: 'month', month: '2026-10' });
});

test('a day or month after the lab’s today can’t be selected', () => {
  expect([
    dayFocus('2027-01-01', TODAY),
    monthFocus('2026-12', TODAY),
    customFocus({ from: '2026-11-21', to: '2027-01-01' }, TODAY),
  ]).toEqual([
    { kind: 'day', day: TODAY },
    { kind: 'month', month: '2026-11' },
    { kind: 'custom', from: TODAY, to: TODAY },
  ]);
});

// Both ends count: 2 November 2025 to 2 November 2026 is 365 days apart, so 366 days long, which
// is just allowed. One day earlier makes 367.
test.each([
  ['2025-11-02', '2026-11-02', null],
  ['2025-11-01', '2026-11-02', 'A range is at most 366 days.'],
  ['2026-11-03', '2026-11-02', 'The range ends before it starts.'],
  ['', '2026-11-02', 'Enter both days.'],
])('from "%s" to "%s": %s', (from, to, problem) => {
  expect(rangeProblem({ from, to })).toBe(problem);
});

test('months step across years', () => {
  // Going back 23 months from November 2026 crosses two year ends: 11 months reach December 2025,
  // and 12 more reach December 2024.
  expect([shiftMonth('2026-01', -1), shiftMonth('2025-12', 1), shiftMonth('2026-11', -23)]).toEqual([
    '2025-12',
    '2026-01',
    '2024-12',
  ]);
});
