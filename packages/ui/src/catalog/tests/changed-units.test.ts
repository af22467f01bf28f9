/*
 * Checks that the warning about new units and the step that turns rules into suggestions agree on
 * which parameters got another unit, and that the warning appears only if something may have been
 * written for the old unit.
 */
import type { CatalogParameter } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { HAEMOGLOBIN, parameter, rule } from '../../../page/made-up-catalog.ts';
import { suggestRulesForOldUnits, warnAboutNewUnits } from './changed-units.ts';

const HB = parameter('HB', 'Haemoglobin', { unit: 'g/dL', rules: [rule(1)] });
const PCV = parameter('PCV', 'Packed cell volume', { unit: '%', rules: [rule(2)] });

// In the second case no saved code is HGB, so the old unit g/dL is found through the rule ids,
// which the typed copy keeps.
it.each<[string, Partial<CatalogParameter>, Partial<CatalogParameter>, string | null]>([
  ['another unit', {}, { unit: 'g/L' }, 'HB (g/dL → g/L)'],
  ['another unit and another code', {}, { code: 'HGB', unit: 'g/L' }, 'HGB (g/dL → g/L)'],
  ['no unit any more', {}, { unit: ' ' }, 'HB (g/dL → none)'],
  ['another spelling of its unit', {}, { unit: 'gm%' }, null],
  ['the unit that was missing', { unit: ' ' }, { unit: 'g/L' }, null],
])('after a warning, rules become suggestions, but only if their parameter has another unit: %s', (_, old, typed, change) => {
  const saved = [{ ...HB, ...old }, PCV];
  const parameters = [{ ...HB, ...typed }, PCV];
  const warning = warnAboutNewUnits(saved, parameters);
  const { content } = HAEMOGLOBIN;
  const sent = suggestRulesForOldUnits({ ...content, parameters }, saved).parameters;
  // Takes the text between `New unit: ` and the first full stop with a space. Without a warning
  // this gives null, like the expected `change`.
  expect(warning?.match(/^New unit: (.*?)\. /)?.[1] ?? null).toBe(change);
  // PCV keeps its unit in each case, so its rule must stay as it is.
  expect(sent.map(({ rules }) => rules.map(({ assumed }) => assumed))).toEqual([[change !== null], [false]]);
});

it.each<[string, Partial<CatalogParameter>, boolean]>([
  ['nothing', {}, false],
  ['a reference text', { referenceText: '12 - 16' }, true],
  ['a note', { conditionalNotes: [{ condition: { op: '<', value: 7 }, text: 'Low' }] }, true],
  ['a formula', { formula: 'RBC * 3' }, true],
])('warns about a new unit only if something may be for the old one: %s', (_, change, warns) => {
  // Rules are left out, because one rule alone would cause the warning and hide the effect of
  // `change`.
  const saved = { ...HB, rules: [], ...change };
  expect(warnAboutNewUnits([saved], [{ ...saved, unit: 'g/L' }]) !== null).toBe(warns);
});
