/*
 * Pins down three rules of the run grid: which columns it shows and in what order, which source a
 * set of rows shares, and which row a typed day number leads to. The first two groups build their
 * small inputs in place. The day number tests share one list of rows and a fixed clock, since the
 * same number can occur on several days. Lookups are compared by position in that list, and the
 * messages cover numbers that lead to no row.
 */
import type { RunTest } from '@orvane/application';
import { beforeEach, expect, it, test, vi } from 'vitest';
import { BLOOD_COUNT, copiedTest, GLUCOSE, labSource, parameter, runTest } from '../../../page/made-up-bench.ts';
import { runColumns } from './run-columns.ts';
import { explainUnmatchedDayNumber, rowOfDayNumber } from './run-day-numbers.ts';
import { runSource } from './run-source.ts';

const codes = (...tests: Parameters<typeof runColumns>[0]) => runColumns(tests).map(({ code }) => code);

it('the columns follow the first row’s entry order, then the report order, with calculated values last', () => {
  expect(codes()).toEqual([]);
  expect(codes(BLOOD_COUNT)).toEqual(['HB', 'RBC', 'PCV', 'RDW', 'MCV', 'MCH']);
  // GONE matches no parameter and adds no column, and the repeated PCV adds only one. MCV stays
  // behind the typed values although it is listed second.
  const ordered = { ...BLOOD_COUNT, entryOrder: ['PCV', 'MCV', 'GONE', 'HB', 'PCV'] };
  expect(codes(ordered, BLOOD_COUNT)).toEqual(['PCV', 'HB', 'RBC', 'RDW', 'MCV', 'MCH']);
});

it('every parameter of any row has a column, with the heading of the first row that has it', () => {
  const older = copiedTest('CBC', 'Blood count', [parameter('ESR', 'Old rate'), parameter('HB', 'Hb', { unit: 'g%' })]);
  const columns = runColumns([older, BLOOD_COUNT]);
  expect(columns.map(({ code }) => code)).toEqual(['ESR', 'HB', 'RBC', 'PCV', 'RDW', 'MCV', 'MCH']);
  expect(columns.find(({ code }) => code === 'HB')?.unit).toBe('g%');
});

const at = (where: string | null, ...mayMoveTo: string[]): Pick<RunTest, 'source' | 'sources'> => ({
  source: where === null ? null : labSource(where, where),
  sources: mayMoveTo.map(id => labSource(id, id)),
});

test.each([
  ['all on one source', [at('a', 'a', 'b'), at('a', 'b', 'a', 'c')], 'a', ['a', 'b']],
  ['on two sources', [at('a', 'b'), at('b', 'b')], '', ['b']],
  ['with one that names none', [at('a', 'a'), at(null, 'a')], '', ['a']],
  ['that name none', [at(null), at(null)], '', []],
  ['none at all', [], '', []],
])('where the rows run: %s', (_, rows, sourceId, choices) => {
  // In the first case the rows offer a, b and b, a, c. Only a and b are common to both, and they
  // keep the first row's order.
  const found = runSource(rows);
  expect([found.sourceId, found.choices.map(({ id }) => id)]).toEqual([sourceId, choices]);
});

const row = (dayNumber: string, change: Partial<RunTest> = {}) => runTest(1, GLUCOSE, { dayNumber, ...change });
/**
 * The expected numbers below are positions in this list, so a new row belongs at the end. R1-007
 * is at 0 and 3, but the one at 0 is submitted, so "R1-7" gives 3. R1-008 is open at both 1 and 4,
 * so "R1-8" gives -1.
 */
const ROWS = [
  row('R1-007', { day: '2026-11-01', stage: 'submitted' }),
  row('R1-008', { day: '2026-11-01' }),
  row('R1-009', { day: '2026-11-07' }),
  ...['R1-007', 'R1-008', 'R2-007', 'R2-012', 'R1-1234', 'R1-020', 'R1-021'].map(dayNumber => row(dayNumber)),
  // After some months, nearly every number has a row whose results were never entered.
  row('R1-020', { day: '2026-10-30' }),
  // The sample comes from another computer. This computer's clock is a day slow.
  row('R1-021', { day: '2026-11-09' }),
];
beforeEach(() => {
  vi.setSystemTime('2026-11-08T06:30:00Z');
  // Vitest runs the returned function after each test, which brings the real clock back.
  return () => vi.useRealTimers();
});

test.each([
  ['R1-7', 3],
  ['r2-0007', 5],
  ['9', 2],
  [' 012 ', 6],
  ['1234', 7],
  ['20', 8],
  ['21', -1],
  ['7', -1],
  ['R1-8', -1],
  ['72', -1],
  ['R3-7', -1],
  ['R1-', -1],
  ['', -1],
])('"%s" names row %i', (typed, index) => {
  expect(rowOfDayNumber(ROWS, typed)).toBe(index);
});

test.each([
  [' 72', 'No row of this run has day number 72.'],
  ['7', '7 can be R1-007 or R2-007. Type the code too, such as R2-7.'],
  ['R1-8', 'R1-8 can be R1-008 from 1 Nov or today’s R1-008. Click the right one.'],
])('a message says why "%s" leads to no row', (typed, why) => {
  expect(explainUnmatchedDayNumber(ROWS, typed)).toBe(why);
});
