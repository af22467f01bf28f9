import type { CatalogParameter } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { parameter } from '../../../page/made-up-catalog.ts';
import { findTextsForOldUnits } from './changed-units.ts';

const NOTE = { condition: { op: '<', value: 60 }, text: 'Low' } as const;
const GLUCOSE = parameter('GLUF', 'Glucose', { unit: 'mg/dL', referenceText: '70 - 100', conditionalNotes: [NOTE] });
const RATIO = parameter('HOMA', 'HOMA-IR', { unit: '', resultType: 'calculated', formula: 'gluf * INS / 405' });

const MMOL = { unit: 'mmol/L' };
const NEW_NOTE = { ...NOTE, condition: { op: '<', value: 3.3 } } as const;

it.each<[string, Partial<CatalogParameter>, string[]]>([
  ['another unit', MMOL, ['GLUF.referenceText', 'GLUF.conditionalNotes', 'HOMA.formula']],
  ['another unit and new limits', { ...MMOL, referenceText: '3.9 - 5.6', conditionalNotes: [NEW_NOTE] }, ['HOMA.formula']],
  ['another unit, but is hidden', { ...MMOL, hidden: true }, ['HOMA.formula']],
])('finds what to check if a parameter gets %s', (_, change, paths) => {
  const found = findTextsForOldUnits([GLUCOSE, RATIO], [{ ...GLUCOSE, ...change }, RATIO]);
  expect(found).toEqual(paths.map(path => `param:${path}`));
});

it('finds nothing to check if a unit is only spelled differently, if a missing one is added, or if a text has no numbers', () => {
  for (const unit of ['\u00b5g/dL', '\u03bcg / dl', 'ug/dL']) {
    expect(findTextsForOldUnits([{ ...GLUCOSE, unit: 'UG/dL' }], [{ ...GLUCOSE, unit }])).toEqual([]);
  }
  expect(findTextsForOldUnits([{ ...GLUCOSE, unit: '' }], [GLUCOSE])).toEqual([]);
  const words = { ...GLUCOSE, referenceText: 'See the note', conditionalNotes: [] };
  expect(findTextsForOldUnits([words], [{ ...words, ...MMOL }])).toEqual([]);
});
