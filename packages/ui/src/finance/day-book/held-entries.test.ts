/*
 * Checks which days are loaded, how missing days are labelled, which entries count as unsent, and
 * how late entries of a closed month are listed and added up. The functions are called directly
 * with made-up data, so no component is drawn and no request is made.
 */
import { expect, test } from 'vitest';
import { CLOSED_SEPTEMBER, DAY_BOOK, entry } from '../../../page/made-up-day-book.ts';
import { daysOf, describeMissingDays, unsentOf } from './held-entries.ts';
import { lateApart, listLateProfitLines, resultWithLateEntriesPaise } from './late-entries.tsx';

// 29 to 31 August, September and 29 days of October make 3 + 30 + 29 = 62 days. The second range
// crosses a leap day.
test('for a long range, the last 62 days are returned, oldest first', () => {
  const days = daysOf({ from: '2026-08-01', to: '2026-10-29' });
  expect([days.length, days[0], days.at(-1)]).toEqual([62, '2026-08-29', '2026-10-29']);
  expect(daysOf({ from: '2028-02-28', to: '2028-03-01' })).toEqual(['2028-02-28', '2028-02-29', '2028-03-01']);
});

// From 29 August the range has exactly 62 days, so nothing is cut off. One day more drops 28
// August. In the fourth row both reasons apply, and the computer's incomplete entries win over the
// limit.
test.each([
  ['2026-08-29', null, null],
  ['2026-08-29', '2026-08-29', null],
  ['2026-08-28', '2026-08-29', 'Total since 29-Aug-2026'],
  ['2026-08-28', '2026-08-30', 'Total'],
  ['2026-10-01', '2026-10-02', 'Total'],
])('for %s to 29 October, on a computer that is complete since %s, missing days are labelled %s', (from, completeFrom, label) => {
  const missing = describeMissingDays({ from, to: '2026-10-29' }, completeFrom);
  expect(missing?.totalsLabel ?? null).toBe(label);
  if (label === 'Total') expect(missing?.notice).toMatch(/^Entries from before (30-Aug|02-Oct)-2026 may be missing/);
});

test('an entry counts as unsent unless its id is anywhere in the server’s day book', () => {
  const [second, voided, elsewhere, gone, unsent] = [1, 2, 3, 4, 5].map(number => entry(number, 'Ponnu'));
  if (!second || !voided || !elsewhere || !gone || !unsent) throw new Error('unreachable');
  const [line] = DAY_BOOK.days[0]?.lines ?? [];
  if (!line) throw new Error('unreachable');
  const report = {
    days: [{ day: '2026-11-08', lines: [{ ...line, refs: ['another', second.id] }] }],
    voided: [{ ...line, refs: [voided.id], day: '2026-11-08', reason: '' }],
    countedElsewhere: [elsewhere.id],
  };
  // The first three are known to the server in three different ways, and `second` is not the first
  // id of its line. `gone` is unknown there, but is left out because it is voided.
  const all = [second, voided, elsewhere, { ...gone, void: { reason: 'Typed twice', at: gone.recordedAt } }, unsent];
  expect(unsentOf(all, report)).toEqual([unsent]);
});

test('voided late entries are left out of the result, and a payment listed twice is shown once', () => {
  expect(listLateProfitLines(CLOSED_SEPTEMBER).map(({ arrived, voided }) => [arrived, voided])).toEqual([
    ['2026-11-03', 'Typed twice'],
    ['2026-11-04', undefined],
  ]);
  expect(resultWithLateEntriesPaise(CLOSED_SEPTEMBER)).toBe(4_200_000 - 120_000);
  expect(lateApart(CLOSED_SEPTEMBER).map(({ account }) => account)).toEqual(['Bank']);
  const taken = CLOSED_SEPTEMBER.lateApart.map(line => ({ ...line, reversal: true }));
  expect(lateApart({ ...CLOSED_SEPTEMBER, lateApart: taken })).toMatchObject([{ details: 'Voided: Malabar Reagents' }]);
  // Even with an empty list, one line is expected, with a blank account.
  expect(lateApart({ ...CLOSED_SEPTEMBER, lateApart: [] })).toMatchObject([
    { account: '', amountPaise: 50_000, belongsDay: '2026-09-28' },
  ]);
});
