/*
 * Checks isSameUnit from both sides: known spellings of one unit must match it, and different
 * units must never match. Both tests collect the wrong answers in a list and expect it to be
 * empty, so a failure names the spellings or pairs at fault.
 */
import { expect, test } from 'vitest';
import { pairsOf } from './reference-rules.ts';
import { isSameUnit } from './same-unit.ts';

// The first string is the unit. "mcgm%" becomes "mcg%", then "ug%", then "ug/dl", just as "µg/dL"
// does.
test.each([
  ['g/dL', 'gm/dl', 'GMS / DL', 'g%', 'gm %', 'Gms%'],
  ['mg/dL', 'mg%', 'mgm%', 'MG %'],
  ['µg/dL', 'μg/dL', 'ug/dl', 'mcg/dL', 'mcg%', 'mcgm%'],
  ['/µL', '/uL', '/cumm', '/cu mm', '/cu.mm', '/cmm', '/mm³', '/mm^3'],
  ['cells/µL', 'Cells/cumm', 'cells / cu. mm'],
  ['mill/µL', 'mill/cumm'],
  ['thou/µL', 'thou/cumm'],
  ['10³/µL', '10^3/cumm'],
  ['', ' '],
])('%s has other spellings', (unit, ...spellings) => {
  expect(spellings.filter(spelling => !isSameUnit(spelling, unit))).toEqual([]);
});

test('units that differ by a factor or measure something else are never the same', () => {
  const units = [
    ...[
      '',
      '%',
      'g%',
      'mg%',
      'mcg%',
      'ng%',
      'g/L',
      'mg/L',
      'mcg/L',
      'mcg/mL',
      'gm',
      'mg',
      'mcg',
      'mmol/L',
      'mEq/L',
      'mm',
      'cumm',
    ],
    ...['/cumm', '/mL', '/L', 'thou/cumm', 'lakhs/cumm', 'mill/cumm', '10²/cumm', '10³/cumm', '10⁶/cumm', '10⁹/L', '10¹²/L'],
    ...['ng mL⁻¹', 'ng L⁻¹', 'g mL⁻¹', 'gm L⁻¹'],
  ];
  expect([...pairsOf(units)].filter(([one, other]) => isSameUnit(one, other))).toEqual([]);
});
