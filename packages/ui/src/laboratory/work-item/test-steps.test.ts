/*
 * Checks how step times are written and which record counts as a test's latest step. Moves to
 * another source stand outside the chain of steps and are listed last, so the cases place them
 * before and after the chain's times.
 */
import type { LabTestRecord } from '@orvane/application';
import { expect, test } from 'vitest';
import { at } from '../../../page/made-up-invoices.ts';
import { step } from '../../../page/made-up-steps.ts';
import { latestStep, stepTimes } from './test-steps.ts';

test('a step shows its day only if the day has changed since the step before, in the lab’s time zone', () => {
  // 23:50 and 00:10 in India are 18:20 and 18:40 on the same UTC day, so comparing UTC dates would
  // miss the change of day.
  const steps = [at('11:28'), at('23:50'), at('00:10', '2026-11-09'), at('09:05', '2026-11-09')];
  expect(stepTimes(steps, at('09:00'), 'Asia/Kolkata')).toEqual(['11:28 am', '11:50 pm', '9 Nov, 12:10 am', '9:05 am']);
});

/** Creates the record of a test's move to another source. Such records are listed last, whatever their time. */
const moveAt = (time: string): LabTestRecord => ({
  id: time,
  type: 'LabTestSourceChanged',
  labTestId: '',
  labBusinessDay: '2026-11-08',
  staffId: '',
  occurredAt: at(time),
  sourceId: '',
});
const released = step('LabTestReleased', '11:00');

// In the last case, results saved at 11:08 precede a release at 11:00. The move at 11:05 is later
// than the release but earlier than 11:08, the chain's latest time, so the release still wins.
test.each<[string, LabTestRecord[]]>([
  ['Released · 11:00 am', [step('LabTestSampleCollected', '09:05'), released, moveAt('09:10')]],
  ['Moved to another source · 11:20 am', [released, moveAt('11:20'), moveAt('09:10')]],
  ['Moved to another source · 9:10 am', [moveAt('09:10')]],
  ['Released · 11:00 am', [step('LabTestResultsSaved', '11:08'), released, moveAt('11:05')]],
])('the latest step of a test is "%s", even if an older one is listed last', (words, records) => {
  const latest = latestStep({ records }, at('09:00'), 'Asia/Kolkata');
  expect(`${latest?.words} · ${latest?.time}`).toBe(words);
});

test('a test that nothing was done with has no latest step', () => {
  expect(latestStep({ records: [] }, at('09:00'), 'Asia/Kolkata')).toBeNull();
});
