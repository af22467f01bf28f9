/*
 * Checks which choice is selected at first for each field of a master catalog update, and which
 * field's choice it follows. A table of cases runs against one small panel, in which a formula
 * ties the units of two parameters together. Each case gives the offered fields and the paths that
 * the lab has overridden, and compares the result as short texts. A separate test changes the
 * spelling of the lab's unit while the override stays the same.
 */
import type { ReviewItem } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { catalogTest, HAEMOGLOBIN, parameter, rule } from '../../../page/made-up-catalog.ts';
import { listFieldsWithInitialChoices } from './review-choices.ts';

/**
 * The formula of MCH uses HB and RBC, so a change to either unit also affects MCH. HB has a rule,
 * so it also has limits that depend on its unit.
 */
const PANEL = catalogTest(1, 'PANEL', 'Panel', [
  parameter('HB', 'Haemoglobin', { rules: [rule(2)] }),
  parameter('RBC', 'Red cells', { unit: '10⁶/µL' }),
  parameter('MCH', 'Cell haemoglobin', { unit: 'pg', resultType: 'calculated', formula: 'HB * 10 / RBC' }),
]);

/**
 * Builds an offered field from a path without its "param:" prefix. `change` is spread last, so it
 * can replace any of the defaults.
 */
const take = (path: string, change: Partial<ReviewItem> = {}): ReviewItem => ({
  path: `param:${path}`,
  kind: 'changed',
  defaultChoice: 'take',
  ...change,
});
const keep = (path: string) => take(path, { defaultChoice: 'keep' });
/**
 * The two values must be different units. Only then does the update count as a change of unit,
 * which makes the dependent fields share one choice.
 */
const HB_UNIT = take('HB.unit', { labValue: 'g/dL', masterAfter: 'g/L' });
const RBC_UNIT = take('RBC.unit', { labValue: '10⁶/µL', masterAfter: '10¹²/L' });
const MCH_FORMULA = take('MCH.formula', { labValue: 'HB * 10 / RBC', masterAfter: 'HB / RBC' });

// The columns are the case's name, the offered fields, the lab's own paths, and one text for each
// offered field in the same order. "HB.unit keep" in the place of HB.rules means that the rules
// follow the unit's choice. In the last case the formula links HB and RBC, HB decides because it
// sorts first, and the single "keep" of RBC.unit turns all three to "keep".
it.each<[string, ReviewItem[], string[], string[]]>([
  ['a unit whose rules are taken too', [HB_UNIT, take('HB.rules')], [], ['HB.unit take', 'HB.unit take']],
  ['a unit whose rules are kept', [HB_UNIT, keep('HB.rules')], [], ['HB.unit keep', 'HB.unit keep']],
  ['a unit, and the limits of another parameter', [keep('HB.unit'), take('RBC.rules')], [], ['HB.unit keep', 'RBC.rules take']],
  [
    'a unit that the lab has already',
    [{ ...HB_UNIT, labValue: 'g/L', defaultChoice: 'keep' }, take('HB.rules')],
    [],
    ['HB.unit keep', 'HB.rules take'],
  ],
  [
    'the spelling of a unit, and its limits',
    [{ ...HB_UNIT, masterAfter: 'gm%', defaultChoice: 'keep' }, take('HB.rules')],
    [],
    ['HB.unit keep', 'HB.rules take'],
  ],
  ['a unit whose limits are the lab’s own', [HB_UNIT], ['HB.rules'], ['HB.unit keep']],
  ['a unit of a parameter from which the lab only removed a text', [HB_UNIT], ['HB.referenceText'], ['HB.unit take']],
  ['a unit used by a calculated result of the lab’s own', [HB_UNIT], ['MCH'], ['HB.unit keep']],
  [
    'limits for a unit that the lab has changed',
    [take('HB.rules'), take('HB.method')],
    ['HB.unit'],
    ['HB.rules keep', 'HB.method take'],
  ],
  [
    'a formula, and the unit of a parameter in it',
    [{ ...HB_UNIT, defaultChoice: 'keep' }, MCH_FORMULA],
    [],
    ['HB.unit keep', 'HB.unit keep'],
  ],
  ['a formula with a parameter whose unit the lab has changed', [MCH_FORMULA], ['HB.unit'], ['MCH.formula keep']],
  [
    'the units of two parameters in one formula',
    [HB_UNIT, { ...RBC_UNIT, defaultChoice: 'keep' }, take('HB.rules')],
    [],
    ['HB.unit keep', 'HB.unit keep', 'HB.unit keep'],
  ],
])('sets the initial choices so that no value ends up in the wrong unit: %s', (_, items, own, expected) => {
  const bound = listFieldsWithInitialChoices(items, { ...PANEL, overridden: own.map(path => `param:${path}`) });
  const said = bound.map(({ decidedBy, start }) => `${decidedBy.slice('param:'.length)} ${start}`);
  expect(said).toEqual(expected);
});

// Both runs mark HB.unit as overridden and offer only the rules, so the outcome depends just on
// whether the lab's unit equals the master's: "gm%" does, "g/L" doesn't.
it('takes the master catalog’s limits if the lab has only spelled its unit differently', () => {
  const startOf = (unit: string) => {
    const { parameters } = catalogTest(1, 'PANEL', 'Panel', [parameter('HB', 'Haemoglobin', { unit })]).content;
    const test = { ...PANEL, content: { ...PANEL.content, parameters }, overridden: ['param:HB.unit'] };
    const { masterContent } = HAEMOGLOBIN;
    return listFieldsWithInitialChoices([take('HB.rules')], { ...test, masterContent }).map(({ start }) => start);
  };
  expect(['gm%', 'g/L'].map(startOf)).toEqual([['take'], ['keep']]);
});
