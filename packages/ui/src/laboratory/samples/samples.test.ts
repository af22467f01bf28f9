/*
 * Checks the rules for samples that need no screen: cap colours, samples that must wait for an
 * earlier one, reading and showing the collection time, and the wording around a rejection. Most
 * cases are rows of a table whose last values are the expected result. The times are fixed, and
 * "now" is passed in, so no result depends on the clock of the computer that runs the tests.
 */
import type { LineTest } from '@orvane/application';
import { expect, test } from 'vitest';
import { at, lineTest, marked } from '../../../page/made-up-invoices.ts';
import { collectionTime, fromLocalInput, toLocalInput } from './collection-time.ts';
import { findTestsOfLaterSamples } from './later-samples.ts';
import { describeDeletedResults, rejectionReason } from './rejection.ts';
import { capColour } from './tube-cap.tsx';

// "Serum, then EDTA" matches two patterns and gets the colour of EDTA because that one stands
// first in `CAPS`. Reordering the list can therefore change colours.
test.each([
  ['EDTA whole blood', '#8a6fd1'],
  ['Serum, then EDTA', '#8a6fd1'],
  ['Citrated plasma', '#7fb2e5'],
  ['Clotted blood', '#d4a72c'],
  ['Faeces', '#8a6a4a'],
  ['Blood', null],
  ['Sample type not set', null],
])('the tube for "%s" has the cap colour %s', (sampleType, colour) => {
  expect(capColour(sampleType)).toBe(colour);
});

// The third value is the index of the sample that has to wait, or null if neither does. With "1
// hour" and "2 hours" both names say a later time, so their order on the invoice decides. "24
// hours" and "within 1 hour" must not count as later, and a name that mentions fasting never does.
test.each([
  ['Fluoride plasma', 'Fluoride plasma, 2 hours after food', 1],
  ['Fluoride plasma, 2 hours after food', 'Fluoride plasma', 0],
  ['Plasma (F)', 'Plasma (PP)', 1],
  ['Fluoride plasma, 1 hour', 'Fluoride plasma, 2 hours', 1],
  ['Serum', 'Fluoride plasma, 2 hours after food', null],
  ['Urine', 'Urine, spot', null],
  ['Urine', 'Urine, 24 hours', null],
  ['Serum', 'Serum, separated within 1 hour', null],
  ['Fluoride plasma', 'fluoride plasma', null],
  ['Fluoride (2HPP)', 'Fluoride, 8 hours fasting', 0],
  ['Serum', 'Serum, after 12 hours of fasting', null],
  ['FBS', 'Postlunch', 1],
  ['Fluoride plasma', 'Fluoride plasma, 2 hours after breakfast', 1],
  ['Sputum', 'Plasma (PP)', null],
])('of the samples "%s" and "%s", the one at place %j is taken later', (first, second, place) => {
  const tests = [first, second].map((sampleType, index) => lineTest(`T${index}`, 'waiting', { sampleType }));
  const laterAt = (time: string, shown = tests) => findTestsOfLaterSamples(shown, new Date(at(time)));
  const later = place === null ? [] : [tests[place]];
  expect(laterAt('08:00')).toEqual(later);
  const collected = { stage: 'collected', collectedAt: at('08:00') } as const;
  // Collects every sample except the one that has to wait. If `place` is null, both are collected,
  // so no waiting test is left to return.
  const afterFirst = tests.map((test, index) => (index === place ? test : { ...test, ...collected }));
  // At 08:20 only 20 of the 45 minutes have passed, so the later sample is still held back. At
  // 10:00 it is free.
  expect([laterAt('08:20', afterFirst), laterAt('10:00', afterFirst)]).toEqual([later, []]);
});

test('of the three samples of a glucose tolerance test, only the next one can be taken', () => {
  const samples = ['Fluoride (F)', 'Fluoride, 60 min', 'Fluoride, 2nd hour'];
  const tests = samples.map((sampleType, index) => lineTest(`T${index}`, 'waiting', { sampleType }));
  // Takes the collection times in the order of the samples. A sample without a time stays waiting.
  const laterAfter = (...times: string[]) => {
    const now = tests.map((test, index): LineTest => {
      const time = times[index];
      return time ? { ...test, stage: 'collected', collectedAt: at(time) } : test;
    });
    return findTestsOfLaterSamples(now, new Date(at('10:00'))).map(({ shortCode }) => shortCode);
  };
  // At 10:00, a sample taken at 09:00 is 60 minutes old and holds nothing back any more. T1 is
  // then free, but it still holds back T2 until it is taken itself.
  expect([laterAfter(), laterAfter('09:00'), laterAfter('08:00', '09:00')]).toEqual([['T1', 'T2'], ['T2'], []]);
});

// The optional fourth value is the text shown for the instant if it differs from the text that was
// read. New York has no 02:30 on 8 March: it is read as 06:30 UTC, which the field shows as 01:30.
// Of two equal autumn times, the New York row gets the first and the London row the second.
test.each([
  ['Asia/Kolkata', '2026-03-05T07:45', '2026-03-05T02:15:00.000Z'],
  ['Asia/Kolkata', '2026-03-05T00:10', '2026-03-04T18:40:00.000Z'],
  // When summer time begins, the clocks skip the first two times. When it ends, they show the next two twice.
  ['America/New_York', '2026-03-08T02:30', '2026-03-08T06:30:00.000Z', '2026-03-08T01:30'],
  ['Europe/London', '2026-03-29T01:30', '2026-03-29T01:30:00.000Z', '2026-03-29T02:30'],
  ['America/New_York', '2026-11-01T01:30', '2026-11-01T05:30:00.000Z'],
  ['Europe/London', '2026-10-25T01:30', '2026-10-25T01:30:00.000Z'],
])('in %s the field text %s means %s', (timeZone, text, instant, shown = text) => {
  const read = fromLocalInput(text, timeZone);
  expect(read?.toISOString()).toBe(instant);
  // Adds the last millisecond of the minute to prove that seconds are dropped, not rounded up.
  expect(toLocalInput(new Date(Date.parse(instant) + 59_999), timeZone)).toBe(shown);
});

test.each(['', '2026-03-05T07:45:00', '26-03-05T07:45'])('"%s" is no date and time', text => {
  expect(fromLocalInput(text, 'Asia/Kolkata')).toBeNull();
});

/**
 * The seconds put the invoice after the start of the minute that the field can show. Typing 10:30
 * means 10:30:00, which is 45.5 seconds too early, yet it must be accepted and recorded as the
 * invoice's exact time.
 */
const PLACED = at('10:30').replace(':00.000', ':45.500');
const NOW = at('11:00').replace(':00.000', ':20.123');

test.each([
  [null, { at: NOW }],
  ['11:00', { at: at('11:00') }],
  ['10:30', { at: PLACED }],
  ['11:01', { problem: 'That time is later than now. Pick a time that has passed.' }],
  ['10:29', { problem: 'That time is before the invoice was made. Pick a later time.' }],
  ['', { problem: 'Enter the time as a date and a time.' }],
])('for an invoice of 10:30:45, the collection time "%s" typed at 11:00', (time, result) => {
  // Null passes through unchanged and stands for a time that the user never typed.
  const typed = time && `2026-11-08T${time}`;
  const given = { typed, timeZone: 'Asia/Kolkata', placedAt: PLACED, now: new Date(NOW) };
  expect(collectionTime(given)).toEqual(result);
});

// The invoice is of 11:05, but it is 11:00:20 now. No typed time could be after the one and before
// the other, so the limit from `earliestCollection` has to apply instead: 10:41 passes and 10:39
// doesn't.
test.each([
  [null, { at: NOW }],
  ['10:41', { at: at('10:41') }],
  ['10:39', { problem: 'That time is before the invoice was made. Pick a later time.' }],
  ['11:01', { problem: 'That time is later than now. Pick a time that has passed.' }],
])('if the invoice seems to be made later than now, the collection time "%s" must be in the last 20 minutes', (time, result) => {
  const typed = time && `2026-11-08T${time}`;
  const given = { typed, timeZone: 'Asia/Kolkata', placedAt: at('11:05'), now: new Date(NOW) };
  expect(collectionTime(given)).toEqual(result);
});

/**
 * A value of only a space counts as blank, so it isn't among the values that a rejection deletes.
 */
const blank = { ...marked('normal'), value: ' ' };

test.each([
  ['collected', [], null],
  ['in-progress', [blank], null],
  ['in-progress', [marked('high'), blank], 'Rejecting the sample deletes the value of CBC.'],
  ['submitted', [marked('high'), marked('normal')], 'Rejecting the sample deletes the 2 values of CBC.'],
  // A user without permission to see results doesn't get them.
  ['collected', undefined, null],
  ['submitted', undefined, 'Rejecting the sample deletes the results of CBC.'],
  // A colleague has acted while the question was open, so the rejection will be refused.
  ['released', [marked('normal')], null],
  ['waiting', undefined, null],
] as const)('for a %s test with the results %j, the question about a rejection says "%s"', (stage, results, words) => {
  // Takes the results off, so that a row with undefined tests a line that lacks the property
  // altogether.
  const { results: _, ...unseen } = lineTest('CBC', stage);
  expect(describeDeletedResults(results ? { ...unseen, results: [...results] } : unseen)).toBe(words);
});

test('the reason for a rejection is cut to the length that a record allows', () => {
  expect(rejectionReason('Haemolysed', '  ')).toBe('Haemolysed');
  expect(rejectionReason('Other', ' tube of another patient ')).toBe('Other: tube of another patient');
  // "Wrong container: " takes 17 characters, so 483 of the 500 typed ones are kept. The cut falls
  // on the end of the detail, never on the reason.
  expect(rejectionReason('Wrong container', 'x'.repeat(500))).toHaveLength(500);
});
