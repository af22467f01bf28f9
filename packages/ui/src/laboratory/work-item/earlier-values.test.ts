/*
 * Checks how a patient's earlier results are picked and laid out. `EARLIER` holds past visits with
 * the newest first, and `NOW` is the visit of the day itself. The first two tests look up one
 * value per parameter with `previousValues`, from the history alone and then with the server's
 * values added. The last two build the table of `valuesByVisit` and check its rows, empty cells
 * and units.
 */
import type { LineTest, MarkedResult } from '@orvane/application';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { copiedTest, parameter } from '../../../page/made-up-bench.ts';
import { at, invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { value } from '../../../page/made-up-steps.ts';
import { previousValues, valuesByVisit } from './earlier-values.ts';

// The expected days depend on the clock: visits of 2026 show "12 Mar", while a visit of 2025 shows
// "12 Nov 2025".
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-11-08T12:00:00') });
});
afterEach(() => {
  vi.useRealTimers();
});

const released = (shortCode: string, ...results: MarkedResult[]) => lineTest(shortCode, 'released', { results });
const visit = (number: number, day: string, tests: LineTest[], cancelled = false) =>
  invoiceLine(number, { tests, cancelled, placedAt: at('10:00', day) });

/**
 * Typed but not released, so 9.9 must not appear in any result, even though `NOW` contains it.
 */
const saved = { ...value('HB', '9.9', 'low', 'g/dL'), released: false };
const NOW = visit(9, '2026-11-08', [
  lineTest('CBC', 'in-progress', { results: [saved] }),
  released('GLY', value('A1C', '48', 'high', 'mmol/mol')),
]);
/**
 * The blank HB of visit 3 doesn't count as a value, so the search goes on to the 11.2 of visit 2.
 */
const EARLIER = [
  visit(4, '2026-10-02', [released('GLY', value('A1C', '7.1', 'high', '%'))], true),
  visit(3, '2026-03-12', [
    released('CBC', value('WBC', '7200'), value('HB', ' ', null)),
    released('GLY', value('A1C', '6.5', 'normal', '%')),
  ]),
  visit(2, '2025-11-12', [released('CBC', value('HB', '11.2', 'low', 'g/dL'), value('WBC', '6400'))]),
];

test('a report shows the newest earlier value of each parameter, but none from a cancelled invoice', () => {
  expect(Object.fromEntries(previousValues({ earlier: EARLIER }, 'Asia/Kolkata'))).toEqual({
    'CBC:WBC': { value: '7200', unit: '', day: '12 Mar', flagged: false },
    'GLY:A1C': { value: '6.5', unit: '%', day: '12 Mar', flagged: false },
    'CBC:HB': { value: '11.2', unit: 'g/dL', day: '12 Nov 2025', flagged: true },
  });
  expect(previousValues(null, 'Asia/Kolkata').size).toBe(0);
});

test('a report also shows earlier values that only the server has, even if an older visit is on this computer', () => {
  const placedAt = at('10:00', '2026-05-02');
  // HB has the same value and day as in `EARLIER`, so the entry found there stays, with its unit
  // and flag. WBC is also 7200 there, but on 12 Mar, so the server's entry of 2 May replaces it.
  const previous = {
    HB: { value: '11.2', placedAt: at('10:00', '2025-11-12') },
    WBC: { value: '7200', placedAt },
    ESR: { value: '12', unit: 'mm/h', placedAt },
  };
  const views = new Map([['1', { test: copiedTest('CBC', 'Blood count', []), previous }]]);
  const shown = previousValues({ earlier: EARLIER }, 'Asia/Kolkata', views);
  expect(['HB', 'WBC', 'ESR'].map(code => shown.get(`CBC:${code}`))).toEqual([
    { value: '11.2', unit: 'g/dL', day: '12 Nov 2025', flagged: true },
    { value: '7200', unit: '', day: '2 May', flagged: false },
    { value: '12', unit: 'mm/h', day: '2 May', flagged: false },
  ]);
});

test('the values of a parameter are listed by visit, and a value with a different unit shows its own', () => {
  const cbc = copiedTest('CBC', 'Blood count', [
    parameter('HB', 'Haemoglobin'),
    parameter('WBC', 'White cells'),
    parameter('ESR', 'ESR'),
  ]);
  // Drops the cancelled visit 4, because `valuesByVisit` doesn't check for cancelled visits
  // itself.
  const [, ...earlier] = EARLIER;
  const lines = valuesByVisit([NOW, ...earlier], new Map([['CBC', cbc]])).flatMap(({ shortCode, name, rows }) => [
    `${shortCode} ${name}`,
    ...rows.map(({ name, unit, cells }) => [name, unit, ...cells.map(cell => cell && cell.value + cell.unit)].join(' | ')),
  ]);
  // GLY comes first because CBC has no released value on the newest visit. GLY has no entry in the
  // names, so its code serves as the row's name. ESR has no value on any visit and gets no row.
  expect(lines).toEqual([
    'GLY undefined',
    'A1C | mmol/mol | 48 | 6.5% | ',
    'CBC Blood count',
    'Haemoglobin | g/dL |  |  | 11.2',
    'White cells |  |  | 7200 | 6400',
  ]);
});

test('a value’s unit is left out if it is only spelled differently', () => {
  // The row takes its unit from the first visit that has one, here g/dL. So gm% is left out as the
  // same unit, and g/L is shown.
  const visits = [
    ['11.2', 'g/dL'],
    ['10.9', 'gm%'],
    ['109', 'g/L'],
  ].map(([text = '', unit], index) => visit(index, '2026-11-08', [released('CBC', value('HB', text, 'low', unit))]));
  const [cbc] = valuesByVisit(visits, new Map());
  expect(cbc?.rows[0]?.cells.map(cell => cell?.unit)).toEqual(['', '', 'g/L']);
});
