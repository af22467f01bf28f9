/*
 * Checks the short texts about a visit: the standing in the list of reports, the tag at the front
 * desk, the money tag and the short date. Each visit with results goes through both summaries, so
 * the rows show where the two differ.
 */
import type { LineTest } from '@orvane/application';
import { expect, test } from 'vitest';
import { lineTest, marked } from '../../../page/made-up-invoices.ts';
import { shortPlacedDay } from './visit-columns.tsx';
import { moneyTag, resultTag, summariseVisitResults } from './visit-words.ts';

const released = (...marks: Parameters<typeof marked>[0][]) =>
  lineTest('CBC', 'released', { results: marks.map(marked), filled: true });
/**
 * Counts as not released in the standing, while its reject reason makes the tag ask for a new
 * sample.
 */
const again = lineTest('TSH', 'waiting', { rejectReason: 'Clotted' });
/**
 * The empty value is blank, so its high mark isn't counted as flagged.
 */
const untyped = lineTest('CBC', 'released', { results: [{ ...marked('high'), value: '' }] });

// Tests that aren't done are left out of the count, so the first visit is wholly released with one
// test of two.
test.each<[string, LineTest[], string, string]>([
  ['all normal', [released('normal'), lineTest('TSH', 'not-done')], 'Released · All normal', 'Released'],
  ['some flagged', [released('high', 'normal', 'abnormal')], 'Released · 2 flagged', 'Released · 2 flagged'],
  ['partly released', [released('low'), lineTest('TSH')], '1 of 2 released · 1 flagged', '1 of 2 released'],
  ['a rejected sample', [released('low'), again], '1 of 2 released · 1 flagged', 'New sample needed'],
  ['released without values', [untyped], 'Released', 'Released'],
  ['a finding that nothing judged', [released('normal', 'no-check')], 'Released', 'Released'],
  ['a value that was never entered', [{ ...released('normal'), filled: undefined }], 'Released', 'Released'],
  ['nothing done', [lineTest('CBC', 'not-done')], '—', '—'],
])('a visit with %s', (_, tests, standing, tag) => {
  expect([summariseVisitResults({ tests }).words, resultTag({ tests }).text]).toEqual([standing, tag]);
});

test.each([
  [{ clientPays: true, clientName: 'Kayal Clinic', balanceDuePaise: 0 }, 'Client: Kayal Clinic'],
  // The clinic sent this patient, but does not pay for the visit.
  [{ clientPays: false, clientName: 'Kayal Clinic', balanceDuePaise: 35_000 }, 'Owes ₹350'],
  [{ clientPays: false, clientName: 'Kayal Clinic', balanceDuePaise: 0 }, 'Paid'],
])('the money of %o is "%s"', (visit, words) => {
  expect(moneyTag(visit).text).toBe(words);
});

// In Kolkata, 18:00 UTC is 23:30 on 31 December and 19:00 UTC is already 00:30 on 1 January 2026,
// the current year.
test('the date of a visit includes the year if it is not the current one in the lab’s time zone', () => {
  const now = new Date('2026-01-02T00:00:00Z');
  const days = ['2025-12-31T18:00:00Z', '2025-12-31T19:00:00Z'].map(at => shortPlacedDay(at, 'Asia/Kolkata', now));
  expect(days).toEqual(['31 Dec 2025', '1 Jan']);
});
