import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../page/made-up-invoices.ts';
import { boardCounts, boardGroups, boardStatus, compareLines, isLate } from './board.ts';

const released = lineTest('HB', 'released');
const waiting = lineTest('TSH', 'waiting');
const inWork = lineTest('CULT', 'in-progress');
const notDone = lineTest('URIC', 'not-done');

test.each([
  ['partly handed over with a sample to collect', { stage: 'partly-handed-over', tests: [released, waiting] }, 'waiting'],
  ['partly handed over with a test in work', { stage: 'partly-handed-over', tests: [released, inWork] }, 'in-the-lab'],
  ['partly handed over with all tests finished', { stage: 'partly-handed-over', tests: [released, notDone] }, 'ready'],
  ['without tests', {}, 'waiting'],
  ['partly ready', { tests: [released, lineTest('TSH', 'submitted')] }, 'in-the-lab'],
  ['cancelled with a sample to collect', { cancelled: true, tests: [waiting] }, null],
  ['cancelled by its stage alone', { stage: 'cancelled', tests: [released] }, null],
] as const)('finds the right group for an invoice %s', (_, change, band) => {
  const { tests = [], ...rest } = { tests: [], ...change };
  expect(boardStatus(invoiceLine(1, { ...rest, tests: [...tests] }))).toBe(band);
});

test('invoices are sorted by due time in any time zone, then by when they were billed', () => {
  const due = [
    invoiceLine(1),
    invoiceLine(2, { readyAt: '2026-11-08T18:00:00+05:30' }),
    invoiceLine(3, { readyAt: '2026-11-08T12:00:00Z', revisedReadyAt: '2026-11-08T13:00:00Z' }),
    invoiceLine(4, { readyAt: '2026-11-08T12:30:00Z', placedAt: at('08:00') }),
    invoiceLine(5, { placedAt: at('08:00') }),
  ];
  expect(due.sort(compareLines).map(({ dayNumber }) => dayNumber)).toEqual(['R1-004', 'R1-002', 'R1-003', 'R1-005', 'R1-001']);
});

test('an invoice is late only after its due time, and never once it is ready', () => {
  const line = invoiceLine(1, { tests: [waiting], readyAt: at('12:00') });
  const late = (change: Partial<typeof line>, time: string) => isLate({ ...line, ...change }, new Date(at(time)));
  expect([late({}, '12:00'), late({}, '12:01'), late({ revisedReadyAt: at('13:00') }, '12:30')]).toEqual([false, true, false]);
  expect(late({ tests: [released], stage: 'ready' }, '12:01')).toBe(false);
});

test('the list and its counts leave out cancelled invoices, and money due is counted in addition to the group', () => {
  const lines = [
    invoiceLine(1, { tests: [released] }),
    invoiceLine(2, { tests: [waiting], balanceDuePaise: 100 }),
    invoiceLine(3, { tests: [waiting], balanceDuePaise: 100, cancelled: true }),
    invoiceLine(4, { tests: [lineTest('HB', 'collected')] }),
  ];
  const shown = (filter: Parameters<typeof boardGroups>[1]) =>
    boardGroups(lines, filter).map(({ status, lines }) => [status, ...lines.map(({ dayNumber }) => dayNumber)]);
  expect(shown(null)).toEqual([
    ['waiting', 'R1-002'],
    ['ready', 'R1-001'],
    ['in-the-lab', 'R1-004'],
  ]);
  expect(shown('due')).toEqual([['waiting', 'R1-002']]);
  expect(shown('handed-over')).toEqual([]);
  expect(boardCounts(lines)).toEqual({ waiting: 1, ready: 1, 'in-the-lab': 1, 'handed-over': 0, due: 1 });
});
