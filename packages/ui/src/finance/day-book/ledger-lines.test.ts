import { expect, test } from 'vitest';
import { line } from '../../../page/made-up-day-book.ts';
import { createEmptyPlaces } from './kept-places.ts';
import { ledgerLines } from './ledger-lines.ts';

const DAY = '2026-11-08';
const expense = (id: string) => line('expense', id, -35_000, { refs: [id] });
const unsent = (id: string, reason: string | null = null) => ({ day: DAY, line: expense(id), reason });
const report = { days: [{ day: DAY, lines: [expense('courier')] }], voided: [] };

test('an entry voided before it was sent stays struck out at its place, and is missing once the days are opened again', () => {
  const places = createEmptyPlaces();
  const shown = (reason: string | null, kept = places) =>
    ledgerLines(report, [unsent('gas', reason), unsent('tea')], kept).map(({ kind, line }) => `${kind} ${line.details}`);
  expect(shown(null)).toEqual(['unsent gas', 'unsent tea', 'server courier']);
  expect(shown('Typed twice')).toEqual(['voided gas', 'unsent tea', 'server courier']);
  expect(shown('Typed twice', createEmptyPlaces())).toEqual(['unsent tea', 'server courier']);
});

test('every line has its own key, an entry’s key doesn’t depend on other lines, and a second line for an entry is kept', () => {
  const late = line('sale', 'Sales paid by patients', 100, { refs: ['invoice'], late: { belongsDay: '2026-10-20' } });
  const keysOf = (...lines: (typeof late)[]) =>
    ledgerLines({ days: [{ day: DAY, lines }], voided: [] }, [], createEmptyPlaces()).map(({ key }) => key);
  const keys = keysOf(late, expense('gas'), late, expense('tea'), expense('tea'));
  expect(new Set(keys).size).toBe(5);
  expect(keys).toEqual(expect.arrayContaining(keysOf(late, late, expense('tea'))));
});

test('if a corrected line keeps its place on the screen, only this line and newer ones of its day lose their balance', () => {
  const places = createEmptyPlaces();
  const spent = (details: string, balancePaise: number) => ({ ...expense(details), balancePaise });
  const shown = (lines: ReturnType<typeof spent>[], voided: string[] = []) =>
    ledgerLines(
      {
        days: [
          { day: '2026-11-07', lines: [spent('rent', -1)] },
          { day: DAY, lines },
        ],
        voided: voided.map(id => ({ ...expense(id), day: DAY, reason: 'Corrected' })),
      },
      [],
      places,
    ).map(({ line, balancePaise }) => `${line.details} ${balancePaise}`);
  expect(shown([spent('milk', -2), spent('gas', -3), spent('tea', -4)])).toEqual(['tea -4', 'gas -3', 'milk -2', 'rent -1']);
  places.corrected.set('more gas', 'gas');
  expect(shown([spent('milk', -2), spent('tea', -3), spent('more gas', -9)], ['gas'])).toEqual([
    'tea 0',
    'more gas 0',
    'milk -2',
    'gas 0',
    'rent -1',
  ]);
});
