import { expect, test } from 'vitest';
import { line } from '../../../page/made-up-day-book.ts';
import { noPlaces } from './kept-places.ts';
import { ledgerLines } from './ledger-lines.ts';

const DAY = '2026-11-08';
const expense = (id: string) => line('expense', id, -35_000, { refs: [id] });
const unsent = (id: string, reason: string | null = null) => ({ day: DAY, line: expense(id), reason });
const report = { days: [{ day: DAY, lines: [expense('courier')] }], voided: [] };

test('an entry voided before it was sent stays struck where it stood, and shows nowhere once the days are opened anew', () => {
  const places = noPlaces();
  const shown = (reason: string | null, kept = places) =>
    ledgerLines(report, [unsent('gas', reason), unsent('tea')], kept).map(({ kind, line }) => `${kind} ${line.details}`);
  expect(shown(null)).toEqual(['unsent gas', 'unsent tea', 'server courier']);
  expect(shown('Typed twice')).toEqual(['voided gas', 'unsent tea', 'server courier']);
  expect(shown('Typed twice', noPlaces())).toEqual(['unsent tea', 'server courier']);
});

test('each line has a key of its own: that of an entry outlasts its neighbours, and no second line of one is lost', () => {
  const late = line('sale', 'Sales paid by patients', 100, { refs: ['invoice'], late: { belongsDay: '2026-10-20' } });
  const keysOf = (...lines: (typeof late)[]) =>
    ledgerLines({ days: [{ day: DAY, lines }], voided: [] }, [], noPlaces()).map(({ key }) => key);
  const keys = keysOf(late, expense('gas'), late, expense('tea'), expense('tea'));
  expect(new Set(keys).size).toBe(5);
  expect(keys).toEqual(expect.arrayContaining(keysOf(late, late, expense('tea'))));
});
