/*
 * Checks how `mergeTypedChanges` joins three versions of a test's form: the one first read, the
 * one typed here and the one now on the server. `formWith` builds them from the same two
 * parameters, so each case states only what differs from `READ`. The first tests check the merged
 * form, and the table at the end checks which conflicts are reported.
 */
import type { CatalogParameter } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { BLOOD_COUNT, parameter, rule } from '../../../page/made-up-catalog.ts';
import { mergeTypedChanges } from './merge-typed-changes.ts';
import { formOf, type TestForm } from './test-form.ts';

const HB = parameter('HB', 'Haemoglobin', { rules: [rule(1, { low: 13, high: 17 })] });
const PLT = parameter('PLT', 'Platelets', { order: 2 });
/**
 * The same range as in `HB`, ten times as large: 13 to 17 becomes 130 to 170. Unit and rules
 * change together, because the numbers are right in one unit only.
 */
const IN_LITRES = { unit: 'g/L', rules: [rule(1, { low: 130, high: 170 })] };
const NOTES = [{ condition: { op: '<', value: 7 }, text: 'Severe anaemia.' }] as const;

/**
 * An empty object keeps a parameter as it is, and null leaves it out, as if that side had removed
 * it.
 */
const formWith = (hb: Partial<CatalogParameter> | null, plt: Partial<CatalogParameter> | null, more: Partial<TestForm> = {}) => ({
  ...formOf(BLOOD_COUNT),
  parameters: [...(hb ? [{ ...HB, ...hb }] : []), ...(plt ? [{ ...PLT, ...plt }] : [])],
  ...more,
});
const READ = formWith({}, {});
const merge = (typed: TestForm, now: TestForm) => mergeTypedChanges(READ, typed, now);

it('applies only the typed changes to a test that someone else has saved meanwhile', () => {
  const wbc = parameter('WBC', 'White cells', { order: 3 });
  const now = formWith(IN_LITRES, { name: 'Thrombocytes' }, { price: '500.00' });
  // The two sides touch different fields, even within PLT (name there, method here), so nothing
  // may clash. WBC exists only on the server and must survive, although the typed form lacks it.
  const { merged, clashes } = merge(formWith({}, { method: 'Impedance' }, { container: 'Red top' }), {
    ...now,
    parameters: [...now.parameters, wbc],
  });
  expect([merged.price, merged.container, clashes]).toEqual(['500.00', 'Red top', []]);
  expect(merged.parameters).toEqual([{ ...HB, ...IN_LITRES }, { ...PLT, name: 'Thrombocytes', method: 'Impedance' }, wbc]);
});

it('removes parameters that either side has removed, and adds those that either side has added', () => {
  const mine = parameter('MCV', 'Cell volume', { order: 3 });
  const typed = formWith(null, {});
  // HB is missing here and PLT there. Neither was otherwise changed, so both go without a report,
  // and only the new MCV is left.
  const { merged, clashes } = merge({ ...typed, parameters: [...typed.parameters, mine] }, formWith({}, null));
  expect([merged.parameters, clashes]).toEqual([[mine], []]);
});

it('keeps the rules of two parameters that exchange their codes', () => {
  const [hb, plt] = [HB, { ...PLT, rules: [rule(2, { low: 150, high: 400 })] }];
  const read = { ...READ, parameters: [hb, plt] };
  const typed = [
    { ...plt, code: 'HB' },
    { ...hb, code: 'PLT' },
  ];
  // `read` is also the server's version, so nobody else has changed anything. Parameters are
  // matched by code, so the typed rules must win for both codes.
  expect(mergeTypedChanges(read, { ...READ, parameters: typed }, read)).toEqual({
    merged: { ...READ, parameters: typed },
    clashes: [],
  });
});

// Each row holds a label, the typed form, the server's form and the expected reports, which quote
// the server's values. Hours and minutes count as one field, so the untouched "hours: 2" is
// reported too. A changed unit also conflicts with changed rules, notes or reference text, unless
// both sides' units mean the same.
it.each<[string, TestForm, TestForm, string[]]>([
  ['the price', { ...READ, price: '450' }, { ...READ, price: '500.00' }, ['Price (₹): 500.00']],
  [
    'the turnaround target',
    { ...READ, turnaroundHours: '4' },
    { ...READ, turnaroundMins: '45' },
    ['Turnaround, hours: 2', 'Turnaround, minutes: 45'],
  ],
  [
    'a unit and its rules',
    formWith({ unit: 'g/L' }, {}),
    formWith({ rules: [rule(1, { low: 12, high: 17 })] }, {}),
    ['HB · Reference rules: any sex: 12 to 17'],
  ],
  [
    'a note and its unit',
    formWith({ conditionalNotes: [...NOTES] }, {}),
    formWith(IN_LITRES, {}),
    ['HB · Unit: g/L', 'HB · Reference rules: any sex: 130 to 170'],
  ],
  [
    'a printed reference and its unit',
    formWith({ referenceText: '13 to 17' }, {}),
    formWith(IN_LITRES, {}),
    ['HB · Unit: g/L', 'HB · Reference rules: any sex: 130 to 170'],
  ],
  [
    'a parameter that someone else has removed',
    formWith({ method: 'Photometry' }, {}),
    formWith(null, {}),
    ['Parameter HB: removed'],
  ],
  [
    'a parameter whose code was changed here',
    formWith({ code: 'HGB' }, {}),
    formWith({ rules: [rule(1, { low: 12, high: 17 })] }, {}),
    ['HB · Reference rules: any sex: 12 to 17'],
  ],
  [
    'the rules, and only the spelling of their unit',
    formWith({ rules: [rule(1, { low: 12, high: 17 })] }, {}),
    formWith({ unit: 'gm%' }, {}),
    [],
  ],
  ['a unit in the same way', formWith({ unit: 'g/L' }, {}), formWith(IN_LITRES, {}), []],
])('if both sides change %s, exactly the conflicting fields are reported', (_, typed, now, clashes) =>
  expect(merge(typed, now).clashes).toEqual(clashes),
);
