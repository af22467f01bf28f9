/*
 * Checks the texts and tones of a worklist row without rendering it: made-up invoices go straight
 * into the functions, and the current time is passed in, so the machine's clock doesn't matter.
 * `statusOf` and `dueShort` are tested alone, and `worklistRow` then joins them with the claimers.
 * The other tests cover the letters for values out of range, the tone of a test's pill and the
 * grouping of open flags by invoice.
 */
import { expect, test } from 'vitest';
import { flag } from '../../../page/made-up-flags.ts';
import { at, invoiceLine, lineTest, marked } from '../../../page/made-up-invoices.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { groupOpenFlagsByInvoice } from '../../invoice-lists/group-open-flags-by-invoice.tsx';
import { outOfRangeTests, outOfRangeWords } from '../../invoice-lists/marked-codes.tsx';
import { dueShort, statusOf, testTone, worklistRow } from './worklist-row.ts';

const NOON = new Date(at('12:00'));
/**
 * A negative `minutesLeft` is time past the limit, so -25 has to come out as "25m late".
 */
const breached = { slo: { status: 'breached', minutesLeft: -25 } } as const;
const released = lineTest('HB', 'released');
const notDone = lineTest('HB', 'not-done');
const waiting = lineTest('HB');
const collected = lineTest('HB', 'collected');

// Several cases check which status wins. At noon, a ready time of 11:00 makes a waiting test one
// hour late, but not a released one. A revised invoice says "1 of 2" while a sample is still to be
// collected, and "Revised" once it is collected. In "3 of 5", the test that wasn't done counts as
// done, like the two released ones.
test.each([
  ['25m late', 'late', { tests: [lineTest('HB', 'collected', breached)] }],
  ['1h late', 'late', { tests: [waiting], readyAt: at('11:00') }],
  ['No lab work', 'neutral', {}],
  ['Not collected', 'soon', { tests: [waiting, waiting] }],
  ['3 of 5', 'info', { tests: [released, released, notDone, collected, collected] }],
  ['0 of 2', 'info', { tests: [waiting, collected] }],
  ['Revised', 'info', { tests: [released], revisedSincePatientInvoiceHandover: true }],
  ['Revised', 'info', { tests: [released, collected], revisedSincePatientInvoiceHandover: true }],
  ['1 of 2', 'info', { tests: [released, waiting], revisedSincePatientInvoiceHandover: true }],
  ['Ready', 'ok', { tests: [released], readyAt: at('11:00') }],
  ['25m late', 'late', { stage: 'partly-handed-over', tests: [released, lineTest('TSH', 'submitted', breached)] }],
  ['Handed over', 'neutral', { stage: 'handed-over', tests: [released] }],
] as const)('a row says "%s"', (text, tone, { tests = [], ...change }: { tests?: readonly (typeof released)[] }) => {
  expect(statusOf(invoiceLine(1, { ...change, tests: [...tests] }), NOON)).toEqual({ text, tone });
});

// Only twenty minutes lie between the two times, but midnight does too: the calendar day decides,
// not the distance.
test('a due time of yesterday is shown as a date, even just after midnight', () => {
  const [before, after] = ['2026-11-12T23:50:00+05:30', new Date('2026-11-13T00:10:00+05:30')];
  expect([dueShort(before, after, 'Asia/Kolkata'), dueShort(before, new Date(before), 'Asia/Kolkata')]).toEqual([
    '12 Nov',
    '23:50',
  ]);
});

// Two words give the initials, so the three-word name becomes "MA", and "Bench 1" keeps its digit.
// The user is recognized by `staffId`, not by name.
test('claimers are shown by their initials, and only to users who may see the bench’s work', () => {
  const line = invoiceLine(1, { tests: [collected, lineTest('TSH')], priority: 'stat', readyAt: at('18:00') });
  const claims = [
    { staffId: 'asha', name: 'Asha' },
    { staffId: 'x', name: 'mary anne joseph' },
    { staffId: 'one', name: 'Bench 1' },
    { staffId: 'two', name: 'Bench 2' },
  ];
  const row = { now: NOON, timeZone: 'Asia/Kolkata', staffId: 'asha', claims };
  expect(worklistRow(line, { ...row, seesWork: true })).toEqual({
    label: 'R1-001 Patient 1',
    day: null,
    priority: 'STAT',
    due: { short: '18:00', full: 'Due today, 6:00 pm' },
    claimers: 'You, MA, B1, B2',
    detail: 'HB TSH · You, MA, B1, B2',
    status: { text: '0 of 2', tone: 'info' },
  });
  expect(worklistRow(line, { ...row, seesWork: false }).detail).toBe('HB TSH');
});

test('a test with values out of range is marked with letters', () => {
  const line = invoiceLine(1, {
    tests: [
      lineTest('CBC', 'released', { results: [marked('low'), marked('high'), marked('normal')] }),
      lineTest('TSH', 'released', { results: [marked('normal')] }),
      lineTest('URINE', 'released', { results: [marked('abnormal')] }),
    ],
  });
  const found = outOfRangeTests(line);
  expect(found.map(({ code, letters }) => code + letters.join(''))).toEqual(['CBCHL', 'URINEA']);
  expect(outOfRangeWords(found)).toBe('Out of range: CBC high and low, URINE abnormal');
});

// Lateness counts only while a test is unfinished. A stage without an entry in `STAGE_TONES`, such
// as `not-done`, is neutral.
test.each([
  ['collected', 'slo-at-risk', 'late'],
  ['released', 'breached', 'ok'],
  ['submitted', 'on-track', 'soon'],
  ['not-done', 'breached', 'neutral'],
] as const)('the pill of a %s test whose turnaround is %s has the tone "%s"', (stage, status, tone) => {
  expect(testTone({ stage, slo: { status, minutesLeft: 1 } })).toBe(tone);
});

// Two of the five flags remain: the third is settled, the fourth is about cash, and nothing is
// known about what the fifth belongs to.
test('an invoice shows its own open flags and those of its tests', () => {
  const invoice = { patientInvoiceId: 'a', number: 'R1-081126-0900-001' };
  const settled = { by: null, at: at('10:00'), note: 'Seen' };
  const found = groupOpenFlagsByInvoice([flag(1), flag(2, { code: 'NOT_RELEASED' }), flag(3, { settled }), flag(4), flag(5)], {
    [idOf(1)]: { kind: 'patient-invoice', ...invoice },
    [idOf(2)]: { kind: 'lab-test', labTestId: 't', testName: 'HB', ...invoice },
    [idOf(3)]: { kind: 'patient-invoice', ...invoice },
    [idOf(4)]: { kind: 'cash', what: 'count', labBusinessDay: '2026-11-08' },
  });
  expect([...found]).toEqual([['a', [expect.any(String), 'Revised before it was released']]]);
});
