/*
 * Checks which group `boardStatus` gives an invoice and when `isLate` counts it as late. Both are
 * called directly on made-up invoice lines, so each case depends only on the stages and times
 * given here.
 */
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../page/made-up-invoices.ts';
import { boardStatus, isLate } from './board-status.ts';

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
  // The default `tests: []` serves the case that names no tests. The cases are readonly because of
  // `as const`, so the tests are copied into a new array.
  const { tests = [], ...rest } = { tests: [], ...change };
  expect(boardStatus(invoiceLine(1, { ...rest, tests: [...tests] }))).toBe(band);
});

test('an invoice is late only after its due time, and never once it is ready', () => {
  const line = invoiceLine(1, { tests: [waiting], readyAt: at('12:00') });
  const late = (change: Partial<typeof line>, time: string) => isLate({ ...line, ...change }, new Date(at(time)));
  // The due time itself still counts as in time. A revised time replaces the first one, so 12:30
  // isn't late when 13:00 was promised last.
  expect([late({}, '12:00'), late({}, '12:01'), late({ revisedReadyAt: at('13:00') }, '12:30')]).toEqual([false, true, false]);
  expect(late({ tests: [released], stage: 'ready' }, '12:01')).toBe(false);
});
