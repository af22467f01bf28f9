// Measures how long it takes to mark results as high, low or normal. The lists on the screens for lab work do this for each value
// that they show.
import type { Mark, ResultEntry } from '@orvane/contracts';
import { type EnteredParameter, evaluateEntry, type RulesPatient } from '@orvane/domain';
import { measureTime, type Row } from './row.ts';

const RESULTS = 1000;
const ROUNDS = 20;

const patient: RulesPatient = { sex: 'female', ageDays: 42 * 365.25 };

const haemoglobin: EnteredParameter = {
  code: 'HB',
  name: 'Haemoglobin',
  resultType: 'number',
  options: [],
  formula: null,
  decimals: 1,
  conditionalNotes: [{ condition: { op: '<', value: 7 }, text: 'Please correlate clinically.' }],
  rules: [
    { id: 'child', sex: null, ageFrom: null, ageTo: { value: 12, unit: 'years' }, low: 11, high: 14, verified: true },
    { id: 'man', sex: 'male', ageFrom: { value: 12, unit: 'years' }, ageTo: null, low: 13, high: 17, verified: true },
    { id: 'woman', sex: 'female', ageFrom: { value: 12, unit: 'years' }, ageTo: null, low: 12, high: 15.5, verified: true },
  ],
};
const test = { parameters: [haemoglobin] };

/** The results of one test for a thousand patients. */
const run: ResultEntry[] = Array.from({ length: RESULTS }, (_, index) => ({
  code: 'HB',
  value: (5 + (index % 150) / 10).toFixed(1),
  calculatedOverride: false,
  markOverride: null,
}));
const values = run.map(({ value }) => Number(value));

function markAll(): Mark[] {
  return run.map(entry => evaluateEntry(test, [entry], patient).get('HB')?.mark ?? 'no-check');
}

export const rows: Row[] = [
  {
    name: `Marking a run of ${RESULTS} results against one comparison each`,
    prepare: () => ({
      ours: () => measureTime(markAll, ROUNDS),
      floor: () => measureTime(() => values.map(value => value > 15.5), ROUNDS),
    }),
  },
];
