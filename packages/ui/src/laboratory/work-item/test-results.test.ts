/*
 * Checks the texts that summarise an invoice's tests: results, progress, sample collection and the
 * day of earlier values. Small builders make line tests and, where needed, the fuller view with a
 * test's parameters, records and state. Many cases differ just in whether that view is present or
 * older than the line, because the functions must not claim more than the loaded data shows. The
 * fixtures are shared between cases and are not changed by them.
 */
import type { LabTestView, LineTest } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';
import { expect, test } from 'vitest';
import { copiedTest, labTestView, parameter } from '../../../page/made-up-bench.ts';
import { at, lineTest } from '../../../page/made-up-invoices.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { step, value } from '../../../page/made-up-steps.ts';
import { collectedWords, dayOfTest, type PreviousValue, resultOf, sharedDay, stageCounts, tableStatus } from './test-results.ts';

/**
 * Builds the view of a test with one parameter per code. The number of codes matters: `resultOf`
 * and `tableStatus` take the parameter count from the view, whatever number of results was
 * entered.
 */
const readOf = (codes: readonly string[], change: Parameters<typeof labTestView>[2] = {}) =>
  labTestView(
    1,
    copiedTest(
      'HB',
      'Haemoglobin',
      codes.map(code => parameter(code, code)),
    ),
    change,
  );

/**
 * Makes nine values, P0 to P8. Marks are assigned from the start and the rest are normal, so
 * `['high', 'low']` gives two flagged values of nine.
 */
const nine = (marks: readonly ReturnType<typeof value>['mark'][]) =>
  Array.from({ length: 9 }, (_, index) => value(`P${index}`, '1', marks[index] ?? 'normal'));

// No view is passed in these cases, so the number of results stands for the number of parameters.
// A single value is shown itself, at any stage. Several values without a flag give null until the
// test is submitted, since more may follow.
test.each([
  ['released', [value('TSH', '5.2', 'high', 'mIU/L')], '5.2 mIU/L High', 'flagged'],
  ['released', [value('TSH', '5.2', 'high')], '5.2 High', 'flagged'],
  ['in-progress', [value('TSH', '2.1', 'normal', 'mIU/L')], '2.1 mIU/L', 'plain'],
  ['released', [value('GRAM', 'Cocci seen', 'no-check')], 'Cocci seen No check ran', 'plain'],
  ['in-progress', nine(['high', 'low']), 'Flagged 2/9', 'flagged'],
  ['in-progress', nine([]), null, null],
  ['submitted', nine([]), 'All normal', 'ok'],
  // The potassium was not checked, so the values aren't "All normal". A patient who isn't on this computer has no marks at all.
  ['released', [value('NA', '140'), value('K', '>10', 'no-check'), value('CL', '102')], 'No check ran 1/3', 'quiet'],
  ['released', [value('NA', '140', null), value('K', '4', null)], 'No check ran 2/2', 'quiet'],
  ['released', [value('K', '')], null, null],
] as const)('a %s test with %j says "%s"', (stage, results, words, look) => {
  const found = resultOf({ stage, results: [...results], filled: true }, undefined);
  expect(found).toEqual(words === null ? null : { words, look });
});

// The blank potassium is dropped before marks are counted, so its "no-check" mark has no effect.
// Two normal values remain, and without `filled` they can't be called "All normal".
test('if some values were never entered, only the number of normal ones is shown', () => {
  const results = [value('NA', '140'), value('K', ' ', 'no-check'), value('CL', '102')];
  expect(resultOf({ stage: 'released', results }, undefined)).toEqual({ words: '2 normal', look: 'quiet' });
});

// Without the view, the single result would count as the whole test and show its value. The view
// has two parameters, so a count appears. Its denominator is the number of entered values, hence
// 1/1 and not 1/2.
test('if only one of several values is entered, a count is shown instead of the value', () => {
  const one = { stage: 'released', results: [value('NA', '150', 'high')] } as const;
  expect(resultOf({ ...one, results: [...one.results] }, readOf(['NA', 'K']))?.words).toBe('Flagged 1/1');
});

// K was in the save before submission but is missing from the save after it. Both remaining values
// are normal, so the records are the sole sign that something was removed.
test('a submitted test isn’t called normal if one of its values was deleted since', () => {
  const left = [value('NA', '140'), value('CL', '102')];
  const records = [
    step('LabTestResultsSaved', '10:00', { results: [...left, value('K', '4')] }),
    step('LabTestSubmitted', '10:05'),
    step('LabTestResultsSaved', '10:10', { results: left }),
  ];
  const found = resultOf({ stage: 'submitted', results: left }, readOf(['NA', 'K', 'CL'], { records }));
  expect(found).toEqual({ words: '1 value deleted', look: 'flagged' });
});

// B is blank and isn't counted, but it still belongs to the three parameters: 2 of 3.
test('a test in progress shows how many values are entered, once the test has been read', () => {
  const view = readOf(['A', 'B', 'C'], { state: { results: [value('A', '1'), value('B', ''), value('C', '2')] } });
  expect(tableStatus({ stage: 'in-progress' }, undefined).words).toBe('In progress');
  expect(tableStatus({ stage: 'in-progress' }, view).words).toBe('In progress · 2 of 3');
});

// Collected and in-progress tests are added together as "to enter". The order of the text is fixed
// and doesn't follow the input, and stages with no tests are left out.
test('tests are counted by their next step', () => {
  const stages: LabTestStage[] = ['released', 'collected', 'waiting', 'in-progress', 'waiting'];
  expect(stageCounts(stages.map(stage => ({ stage })))).toBe('2 to collect · 2 to enter · 1 released');
  expect(stageCounts([])).toBe('No lab work');
});

/**
 * A sample that was never rejected. Setting `rejectedAt` on a copy turns it into one that no
 * longer counts.
 */
const taken = { collectedAt: at('09:05'), collectedBy: '', rejectedAt: null, rejectReason: null };
const NAMES = { staffNames: { [idOf(3)]: 'Ravi Menon', [idOf(4)]: 'Jomon Elavan' } };
const byJomonAt = (time: string) => ({ collectedBy: idOf(4), collectedAt: at(time) });

/**
 * A line test, with its view if that has been loaded.
 */
type Sampled = [LineTest, LabTestView?];
const waiting: Sampled = [lineTest('HB')];
const collectedAt = (time: string, names: Partial<LabTestView> = NAMES): Sampled => [
  lineTest(time, 'collected'),
  readOf([], { records: [step('LabTestSampleCollected', time)], ...names }),
];
/**
 * Recorded at 20:49 but taken at 10:05. The heading must use the time and person of the
 * collection, not those of the recording.
 */
const recordedLate: Sampled = [
  lineTest('GLU', 'collected'),
  readOf([], { records: [step('LabTestSampleCollected', '20:49', byJomonAt('10:05'))], ...NAMES }),
];
/** A collection that was recorded with the wrong person and time, undone, and recorded again. */
const recordedAgain: Sampled = [
  lineTest('GLU', 'collected'),
  readOf([], {
    records: [
      step('LabTestSampleCollected', '20:49'),
      step('LabTestSampleCollectionUndone', '20:50'),
      step('LabTestSampleCollected', '20:51', byJomonAt('10:05')),
    ],
    ...NAMES,
  }),
];
/** Taken again since the test was read, or on two computers. */
const rejectedBefore: Sampled = [
  lineTest('GLU', 'collected'),
  readOf([], {
    records: [step('LabTestSampleCollected', '09:05'), step('LabTestSampleRejected', '09:30')],
    state: { stage: 'waiting' },
    ...NAMES,
  }),
];
/**
 * Marked as not done without any sample, so it is left out of both numbers in "1 of 2".
 */
const neverTaken: Sampled = [lineTest('CREAT', 'not-done'), readOf([])];
/**
 * Marked as not done while a valid sample exists, so it counts as collected. It has no collection
 * record, so the heading gives no time for it.
 */
const stopped: Sampled = [lineTest('CREAT', 'not-done'), readOf([], { state: { collections: [taken] } })];
const rejected: Sampled = [
  lineTest('CREAT', 'not-done'),
  readOf([], { state: { collections: [{ ...taken, rejectedAt: at('09:30') }] } }),
];

// Equal times by the same person merge into one entry, and different ones are sorted by time,
// whatever the order of the tests.
test.each<[string, Sampled[]]>([
  ['not collected', [waiting, waiting]],
  ['collected 9:05 am by Ravi Menon', [collectedAt('09:05'), collectedAt('09:05')]],
  // Glucose taken in the morning must not look as fresh as the sample that was taken again in the evening.
  ['collected 10:05 am by Jomon Elavan, 8:40 pm by Ravi Menon', [collectedAt('20:40'), recordedLate]],
  ['collected 10:05 am by Jomon Elavan', [recordedLate]],
  ['collected 10:05 am by Jomon Elavan', [recordedAgain]],
  ['1 of 2 collected 9:05 am by someone not on this computer', [waiting, collectedAt('09:05', { staffNames: {} })]],
  ['collected', [[lineTest('HB', 'collected')]]],
  ['collected', [rejectedBefore]],
  ['not collected', [waiting, neverTaken]],
  ['not collected', [waiting, rejected]],
  ['not collected', [neverTaken]],
  ['1 of 2 collected', [waiting, stopped]],
])('the heading of a sample says "%s"', (words, tests) => {
  // A test without a view gets no entry in the map. It still counts as collected through its
  // stage, but adds no time or name.
  const views = new Map(tests.flatMap(([{ labTestId }, view]) => (view ? [[labTestId, view]] : [])));
  const lineTests = tests.map(([one]) => one);
  expect(collectedWords(lineTests, views, { placedAt: at('09:00') }, 'Asia/Kolkata')).toBe(words);
});

// CBC has one value from 2 Oct and two from 12 Nov, so its day is 12 Nov. NEW has no earlier value
// and is ignored. TSH has none either, so it doesn't prevent a shared day.
test('earlier values share a day in the heading only if all tests have the same day', () => {
  const before = (day: string): PreviousValue => ({ value: '1', unit: '', day, flagged: false });
  const cbc = lineTest('CBC', 'released', {
    results: [value('HB', '1'), value('TC', '1'), value('RBC', '1'), value('NEW', '1')],
  });
  const tsh = lineTest('TSH', 'released', { results: [value('TSH', '1')] });
  const previous = new Map([
    ['CBC:HB', before('2 Oct')],
    ['CBC:TC', before('12 Nov')],
    ['CBC:RBC', before('12 Nov')],
  ]);
  expect([dayOfTest(cbc, previous), dayOfTest(tsh, previous), sharedDay([cbc, tsh], previous)]).toEqual([
    '12 Nov',
    null,
    '12 Nov',
  ]);
  // TSH now gives 2 Oct while CBC still gives 12 Nov. That CBC also has one value from 2 Oct
  // doesn't help, because each test contributes one day.
  expect(sharedDay([cbc, tsh], new Map([...previous, ['TSH:TSH', before('2 Oct')]]))).toBeNull();
});
