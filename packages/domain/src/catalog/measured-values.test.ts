import { expect, test } from 'vitest';
import { isMeasuredBy, type MeasuringTest } from './measured-values.ts';

type Value = MeasuringTest['parameters'][number];

const range = (low: number, high: number): Value['rules'][number] => ({
  id: `${low}`,
  sex: null,
  ageFrom: null,
  ageTo: null,
  low,
  high,
  assumed: false,
  verified: false,
  verifiedAt: null,
  verifiedBy: null,
});
const value = (name: string, change: Partial<Value> = {}): Value => ({
  name,
  unit: 'g/dL',
  rules: [range(12, 15)],
  hidden: false,
  ...change,
});
const blood = (...parameters: Value[]): MeasuringTest => ({ sampleType: 'EDTA blood', parameters });

const hb = { analyteCode: 'hb' };
const count = blood(value('Haemoglobin', hb), value('Platelets'), value('Result'));

test.each<[string, MeasuringTest, boolean]>([
  ['the same analyte', blood(value('Hb', hb)), true],
  ['the same analyte and another value of the same name', blood(value('Hb', hb), value('platelets')), true],
  ['only a value of the same name', blood(value('Result')), false],
  ['another analyte of the same name', blood(value('Haemoglobin', { analyteCode: 'hb-f' })), false],
  ['also a value that the blood count lacks', blood(value('Hb', hb), value('Reticulocytes')), false],
  ['as many values', count, false],
  ['a value in another sample', { ...blood(value('Hb', hb)), sampleType: 'Capillary blood' }, false],
  ['a value whose unit is spelled differently', blood(value('Hb', { ...hb, unit: 'gm%' })), true],
  ['a value in another unit', blood(value('Hb', { ...hb, unit: 'g/L' })), false],
  ['a value with another range', blood(value('Hb', { ...hb, rules: [range(11, 15)] })), false],
  ['only a hidden value', blood(value('Hb', { ...hb, hidden: true })), false],
])('of a blood count and a test with %s, the count already measures the test: %s', (_, test, is) => {
  expect(isMeasuredBy(test, count)).toBe(is);
});

test('values without ranges are never taken for the same', () => {
  const [sugar, later] = [value('Sugar', { analyteCode: 'glucose', rules: [] }), value('Later sugar')];
  expect(isMeasuredBy(blood(sugar), blood(sugar, later))).toBe(false);
});
