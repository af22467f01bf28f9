import { expect, test } from 'vitest';
import { groupNamesakes, mayMeanNamesake, mayMeanOtherWithDigits } from './same-name.ts';

const DEEPA = { id: 'a', name: 'Deepa Nair', phone: '0484 222' };

test.each([
  ['DEEPA  nair ', true],
  ['Mrs. Deepa Nair', true],
  ['Deepanair', true],
  ['Deepa R Nair', false],
  ['Baby of Deepa Nair', false],
  ['Deepa', false],
])('a patient called %j has the same name as Deepa Nair: %s', (name, is) => {
  expect(mayMeanNamesake('deepa', DEEPA, [DEEPA, { id: 'b', name, phone: null }])).toBe(is);
});

test.each([
  ['0484222', '0484-222', true],
  ['0484222', '0484 2221', false],
  ['0484', '0484 2221', true],
])('the phone number %s may mean a patient with the same name and the number %s: %s', (typed, phone, is) => {
  expect(mayMeanNamesake(typed, DEEPA, [DEEPA, { ...DEEPA, id: 'b', phone }])).toBe(is);
});

test.each([
  ['98470 12345', '+91 98470-12345', true],
  ['98470', '98470 99999', true],
  ['98470 12345', '0484 222, 09847012345', true],
  ['0 98470 12345', '91 98470 12345', true],
  ['91 98470 12345', '0 98470 12345', true],
  ['98470 12345', null, false],
  ['deepa', '98470 12345', false],
])('typed by a user, %j may mean the patient with the number 98470 12345 or one with %j: %s', (typed, phone, may) => {
  const found = [{ ...DEEPA, phone: '98470 12345' }, ...(phone ? [{ id: 'b', name: 'Ravi Nair', phone }] : [])];
  expect(found.map(patient => mayMeanOtherWithDigits(typed, patient, found))).toEqual(found.map(() => may));
});

test('a short phone number that was typed whole doesn’t mean a patient whose number only contains it', () => {
  expect(mayMeanOtherWithDigits('0484222', DEEPA, [DEEPA, { id: 'b', name: 'Ravi Nair', phone: '0484 2221' }])).toBe(false);
});

test('the same patient in the list twice is not another patient', () => {
  expect(mayMeanNamesake('deepa', DEEPA, [DEEPA, { ...DEEPA }])).toBe(false);
  expect(groupNamesakes([DEEPA, { ...DEEPA }, { id: 'c', name: 'Dr' }, { id: 'd', name: 'Mr' }])).toEqual([]);
});
