import type { CatalogParameter } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { parameter, rule, suggestion } from '../../../page/made-up-catalog.ts';
import { findTextsForOldUnits, findUnitQuestion } from './changed-units.ts';

const NOTE = { condition: { op: '<', value: 60 }, text: 'Low' } as const;
const GLUCOSE = parameter('GLUF', 'Glucose', { unit: 'mg/dL', referenceText: '70 - 100', conditionalNotes: [NOTE] });
const RATIO = parameter('HOMA', 'HOMA-IR', { unit: '', resultType: 'calculated', formula: 'gluf * INS / 405' });

const NO_ANSWERS = new Map<string, boolean>();
const MMOL = { unit: 'mmol/L' };
const NEW_NOTE = { ...NOTE, condition: { op: '<', value: 3.3 } } as const;

it.each<[string, Partial<CatalogParameter>, string[]]>([
  ['another unit', MMOL, ['GLUF.referenceText', 'GLUF.conditionalNotes', 'HOMA.formula']],
  ['another unit and new limits', { ...MMOL, referenceText: '3.9 - 5.6', conditionalNotes: [NEW_NOTE] }, ['HOMA.formula']],
  ['another unit, but is hidden', { ...MMOL, hidden: true }, ['HOMA.formula']],
])('finds what to check if a parameter gets %s', (_, change, paths) => {
  const found = findTextsForOldUnits([GLUCOSE, RATIO], [{ ...GLUCOSE, ...change }, RATIO], NO_ANSWERS);
  expect(found).toEqual(paths.map(path => `param:${path}`));
});

it('finds nothing to check if a unit is only spelled differently, if a missing one is added, or if a text has no numbers', () => {
  for (const unit of ['\u00b5g/dL', '\u03bcg / dl', 'ug/dL']) {
    expect(findTextsForOldUnits([{ ...GLUCOSE, unit: 'UG/dL' }], [{ ...GLUCOSE, unit }], NO_ANSWERS)).toEqual([]);
  }
  expect(findTextsForOldUnits([{ ...GLUCOSE, unit: '' }], [GLUCOSE], NO_ANSWERS)).toEqual([]);
  const respelled = { ...GLUCOSE, unit: 'mg%' };
  expect(findTextsForOldUnits([GLUCOSE], [respelled], new Map([['mg/dL → mg%', true]]))).toEqual([]);
  const words = { ...GLUCOSE, referenceText: 'See the note', conditionalNotes: [] };
  expect(findTextsForOldUnits([words], [{ ...words, ...MMOL }], NO_ANSWERS)).toEqual([]);
});

it('asks once for each change of a unit, and only about parameters with active rules, even if their code has changed too', () => {
  const rules = [rule(1)];
  const before = [
    parameter('HB', 'Haemoglobin', { unit: 'gm/dL', rules }),
    parameter('MCHC', 'MCHC', { unit: 'gm/dL', rules }),
    parameter('GLU', 'Glucose', { unit: 'mg/dL', rules: [rule(3)] }),
    parameter('UREA', 'Urea', { unit: 'mg/dL' }),
    parameter('CRP', 'CRP', { unit: 'mg/dL', rules: [suggestion(2)] }),
  ];
  const now = before.map(one => ({
    ...one,
    code: one.code === 'GLU' ? 'GLUCOSE' : one.code,
    unit: one.unit === 'gm/dL' ? 'g/dL' : 'mmol/L',
  }));
  const answers = new Map<string, boolean>();
  const questions = [];
  for (let asked = findUnitQuestion(before, now, answers); asked; asked = findUnitQuestion(before, now, answers)) {
    questions.push(asked);
    answers.set(asked.change, asked.change === 'gm/dL → g/dL');
  }
  expect(questions).toEqual([
    { change: 'gm/dL → g/dL', codes: ['HB', 'MCHC'] },
    { change: 'mg/dL → mmol/L', codes: ['GLUCOSE'] },
  ]);
});
