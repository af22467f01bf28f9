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

const count = blood(value('Haemoglobin', { analyteCode: 'hb' }), value('Platelets'));

test.each<[string, MeasuringTest, boolean]>([
  ['a value of the same name', blood(value('haemoglobin')), true],
  ['the same analyte under another name', blood(value('Hb', { analyteCode: 'hb' })), true],
  ['also a value that the blood count lacks', blood(value('Haemoglobin'), value('Reticulocytes')), false],
  ['as many values', blood(value('Haemoglobin'), value('Platelets')), false],
  ['a value in another sample', { ...blood(value('Haemoglobin')), sampleType: 'Capillary blood' }, false],
  ['a value in another unit', blood(value('Haemoglobin', { unit: 'g/L' })), false],
  ['a value with another range', blood(value('Haemoglobin', { rules: [range(11, 15)] })), false],
  ['only a hidden value', blood(value('Haemoglobin', { hidden: true })), false],
])('of a blood count and a test with %s, the count already measures the test: %s', (_, test, is) => {
  expect(isMeasuredBy(test, count)).toBe(is);
});

test('values without ranges are never taken for the same', () => {
  const [sugar, later] = [value('Sugar', { rules: [] }), value('Later sugar', { rules: [] })];
  expect(isMeasuredBy(blood(sugar), blood(sugar, later))).toBe(false);
});
