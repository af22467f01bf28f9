/*
 * Checks the functions that turn a test into form text, order and describe its parameters, and
 * word the values of a review. Nothing is rendered: each case calls a function with made-up
 * records and compares the result. Expected texts are compared in full, so a changed word or dash
 * in the wording makes a case fail. `HAEMOGLOBIN` has to follow a master test, because one case
 * reads its master content.
 */
import { expect, it } from 'vitest';
import { BLOOD_COUNT, catalogTest, HAEMOGLOBIN, parameter, rule } from '../../../page/made-up-catalog.ts';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { masterValuesOf, ruleText, sourceShown } from './master-values.ts';
import { added, isFromMaster, rangeText, reportOrder, swapParameterOrderNumbers } from './parameter-list.ts';
import { reviewLines } from './review-words.ts';
import { aliasesOf, aliasProblemOf, formOf, withEntryOrder } from './test-form.ts';

it('reads other names from lines, and removes repeated ones regardless of upper and lower case', () => {
  // Trimming and dropping the blank line leaves "CBC", "cbc" and "Full blood count". The second is
  // the first again in lower case, so the spelling typed first stays.
  expect(aliasesOf(' CBC \n\ncbc\nFull blood count')).toEqual(['CBC', 'Full blood count']);
  const lines = (count: number) => Array.from({ length: count }, (_, index) => `Name ${index}`).join('\n');
  // The generated names all differ, so none is dropped as repeated before counting. 20 names are
  // still allowed and 21 are too many; 101 letters are one over the limit of 100.
  expect([lines(20), lines(21), 'x'.repeat(101)].map(aliasProblemOf)).toEqual([null, 'TOO_MANY_ALIASES', 'ALIAS_TOO_LONG']);
});

it('keeps the entry order that the server has, without removed parameters', () => {
  const { content } = HAEMOGLOBIN;
  // The codes that may stay come from the first argument, the order from the second. "GONE" is no
  // parameter of the content, so it drops out.
  expect(withEntryOrder(content, { ...content, entryOrder: ['GONE', 'HB'] }).entryOrder).toEqual(['HB']);
  // Without a held order the result is null, not an empty list.
  expect(withEntryOrder(content, { ...content, entryOrder: null }).entryOrder).toBeNull();
});

// A missing field, null and an empty list count as the same, but 0 is a real value. The order
// matters in a list, not among the keys of an object.
it.each([
  ['keys in another order', { a: 1, b: 2 }, { b: 2, a: 1 }, true],
  ['a missing field and a null one', { a: 1 }, { a: 1, analyteCode: null, normalOptions: [] }, true],
  ['a zero and no value', { decimals: 0 }, { decimals: null }, false],
  ['entries in another order', ['a', 'b'], ['b', 'a'], false],
])('compares two records: %s', (_, a, b, isSame) => expect(equalIgnoringEmptyFields(a, b)).toBe(isSame));

it('swaps a parameter only with its neighbour, and numbers all anew if both had the same order', () => {
  // The letters give up to four parameters codes of their own. A fifth would get an empty code.
  const at = (...orders: number[]) => orders.map((order, index) => parameter('ABCD'[index] ?? '', 'One', { order }));
  const orders = (list: ReturnType<typeof swapParameterOrderNumbers>) => list.map(({ order }) => order);
  // B and C both have 2, so exchanging their numbers would change nothing. C moves before B and
  // all are numbered from 1. The list itself stays in the order A, B, C, D, which gives 1, 3, 2,
  // 4.
  expect(orders(swapParameterOrderNumbers(at(1, 2, 2, 5), 2, -1))).toEqual([1, 3, 2, 4]);
  // The numbers differ here, so 2 and 5 just change places and the gap stays.
  expect(orders(swapParameterOrderNumbers(at(1, 2, 5), 2, -1))).toEqual([1, 5, 2]);
  // The first parameter has no neighbour above it, so nothing changes.
  expect(orders(swapParameterOrderNumbers(at(1, 2), 0, -1))).toEqual([1, 2]);
  // A new parameter gets the highest number plus one: 7 + 1 = 8.
  expect(orders(added(at(3, 7)))).toEqual([3, 7, 8]);
  // `index` is the position in the unsorted list, so the parameter with order 1 reports index 1.
  expect(reportOrder(at(2, 1)).map(({ index }) => index)).toEqual([1, 0]);
});

it('treats only the first parameter with a code of the master catalog as the master’s', () => {
  const list = [parameter('HB', 'One'), parameter('HB', 'Two'), parameter('HCT', 'Three')];
  // The second "HB" repeats a code that is already matched, and "HCT" isn't in the master's list.
  expect(list.map((_, index) => isFromMaster(list, index, [{ code: 'HB' }]))).toEqual([true, false, false]);
});

const adults = { ageFrom: { value: 18, unit: 'years' } } as const;
// `rule(1)` is 4 to 11 for any sex. Two rules are written out side by side when they differ by sex
// alone; an age limit or a condition gives just the number of ranges.
it.each([
  ['4–11', [rule(1)]],
  ['≤ 5.6', [rule(1, { low: null, high: 5.6 })]],
  ['M 13–17 · F 11.5–15', [rule(1, { sex: 'male', low: 13, high: 17 }), rule(2, { sex: 'female', low: 11.5, high: 15 })]],
  ['2 ranges', [rule(1, { sex: 'male', ...adults }), rule(2, { sex: 'female' })]],
  ['2 ranges', [rule(1), rule(2, { condition: 'fasting' })]],
  ['—', []],
])('shows the normal range %s', (words, rules) => expect(rangeText(parameter('HB', 'Haemoglobin', { rules }))).toBe(words));

it('describes a rule, also without a limit or an age', () => {
  // A missing upper age reads "no limit" and a missing lower age "birth". With neither, the age is
  // left out.
  expect(ruleText(rule(1, { sex: 'male', ...adults, low: 13, high: 17 }))).toBe('male, 18 years to no limit: 13 to 17');
  expect(ruleText(rule(1, { ageTo: { value: 30, unit: 'days' }, low: null }))).toBe('any sex, birth to 30 days: no low to 11');
  expect(ruleText(rule(1, { low: null, high: null }))).toBe('any sex: no low to no high');
});

it('shows the master’s source only while the lab has the master’s value', () => {
  const [hb] = HAEMOGLOBIN.content.parameters;
  const master = HAEMOGLOBIN.masterContent;
  // Narrows the types for the lines below, and stops with a clear message if the made-up record
  // changes.
  if (!hb || !master) throw new Error('Haemoglobin follows no master');
  expect(sourceShown('unit', hb, master.parameters[0])).toBe('Tietz, 6th edition');
  expect(sourceShown('unit', { ...hb, unit: 'g/L' }, master.parameters[0])).toBeNull();
  expect(masterValuesOf(master).get('param:HB.rules')).toEqual(['any sex: 12 to 17']);
});

// The path decides the wording: "param:HCT" describes a whole parameter, "param:HB.rules" one
// field of it. An empty text or list reads "none", but 0 stays "0".
it.each([
  ['param:HB.rules', [rule(1)], ['any sex: 4 to 11']],
  ['param:HB.conditionalNotes', [{ condition: { op: '>', value: 10 }, text: 'High.' }], ['When the result is > 10: High.']],
  ['param:HCT', parameter('HCT', 'Haematocrit', { unit: '%' }), ['Haematocrit (HCT), unit %']],
  ['aliases', [], ['none']],
  ['sloMinutes', 0, ['0']],
  ['container', '', ['none']],
])('shows the value of %s in a review', (path, value, lines) => expect(reviewLines(path, value)).toEqual(lines));

it('finds no changes in a form in which nothing was typed', () => {
  for (const test of [HAEMOGLOBIN, BLOOD_COUNT, catalogTest(1, 'X', 'Empty', [])]) {
    // The clone shares no objects with the original, so the two forms must match by content.
    expect(equalIgnoringEmptyFields(formOf(test), formOf(structuredClone(test)))).toBe(true);
  }
});
