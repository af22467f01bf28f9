/*
 * Checks how the settings form's texts are read, refused and merged into a request, by calling the
 * functions directly without a browser. LAB_SETTINGS plays the settings that the form loaded, and
 * typed texts are laid over it. The tests of merging add a second state, the one the server has by
 * the time of the save. What was not typed must then follow that second state, not the loaded one.
 */
import { expect, test } from 'vitest';
import { LAB_SETTINGS } from '../../../page/made-up-report.ts';
import {
  addressLineKeys,
  buildComputerSettings,
  fieldsOf,
  findComputerSettingsProblem,
  hasComputerSettingsChanges,
  labDetails,
  type SettingsFields,
  wholeNumber,
} from './settings-fields.ts';

test.each([
  [' 7 ', 7],
  ['07', 7],
  ['7.5', null],
  ['-1', null],
  ['0', null],
  ['31', null],
  ['', null],
])('%j typed as a number from 1 to 30 is read as %j', (text, days) => {
  expect(wholeNumber(text, { min: 1, max: 30 })).toBe(days);
});

// The first row has two wrong fields but expects one message, because the search stops at the
// first failing field and days come before minutes.
test.each([
  [{ days: '31', minutes: '' }, 'Days without the server must be a whole number between 1 and 30.'],
  [{ minutes: 'ten' }, 'Minutes before locking must be a whole number between 1 and 60.'],
  [{ atRisk: '49' }, 'At-risk percent must be a whole number between 50 and 100.'],
  [{ months: '121' }, 'Months kept must be a whole number between 1 and 120, or blank to keep everything.'],
  [{ months: ' ' }, null],
  [{ months: '120' }, null],
])('saving the typed settings %j is stopped with the message %j', (typed, problem) => {
  expect(findComputerSettingsProblem({ ...fieldsOf(LAB_SETTINGS), ...typed })).toBe(problem);
});

// The server's settings after another administrator has changed the days to 3. The form still has the old number.
const now = { ...LAB_SETTINGS, offlineDays: 3 };
// The loaded months are 6, so typing ' 6 ' leaves keepMonths out of the request, while an empty
// text differs from 6 and sends null. Days and minutes are sent in each row, typed or not.
test.each<[Partial<SettingsFields>, object]>([
  [{}, { offlineDays: 3, lockMinutes: 15 }],
  [{ minutes: ' 20' }, { offlineDays: 3, lockMinutes: 20 }],
  [{ timeZone: 'Asia/Dubai' }, { offlineDays: 3, lockMinutes: 15, timeZone: 'Asia/Dubai' }],
  [{ months: '' }, { offlineDays: 3, lockMinutes: 15, keepMonths: null }],
  [{ months: ' 6 ' }, { offlineDays: 3, lockMinutes: 15 }],
])('the changes %j send the settings %j', (changes, sent) => {
  expect(buildComputerSettings(Object.assign(fieldsOf(LAB_SETTINGS), changes), changes, now)).toEqual(sent);
});

test('blanks around the number of months don’t count as a change', () => {
  expect([
    hasComputerSettingsChanges({ months: ' 6 ' }, fieldsOf(now)),
    hasComputerSettingsChanges({ months: '7' }, fieldsOf(now)),
  ]).toEqual([false, true]);
});

/**
 * Calling labDetails without changes gives a complete set of details to copy, and then only the
 * address lines are replaced.
 */
const withLines = (...addressLines: string[]) => ({
  ...LAB_SETTINGS,
  labDetails: { ...labDetails({}, fieldsOf(LAB_SETTINGS), LAB_SETTINGS), addressLines },
});

test('the form has at least four address lines, and more for a longer address', () => {
  const six = withLines('1', '2', '3', '4', '5', '6');
  expect([{ ...LAB_SETTINGS, labDetails: null }, six].map(settings => addressLineKeys(fieldsOf(settings)).length)).toEqual([
    4, 6,
  ]);
});

// In each row the form was loaded with the address lines A, B and C. Then come the typed changes, the server's lines now, and the
// lines to send.
test.each<[string, Partial<SettingsFields>, string[], string[]]>([
  ['a line taken out and one added', { addressLine2: ' ', addressLine4: 'D' }, ['A', 'B', 'C'], ['A', 'C', 'D']],
  ['the line after one that a colleague took out', { addressLine2: 'b' }, ['B', 'C'], ['b', 'C']],
  ['a line that a colleague took out', { addressLine1: 'a' }, ['B', 'C'], ['a', 'B', 'C']],
  ['a line that a colleague changed too', { addressLine1: 'a' }, ['X', 'B', 'C'], ['a', 'B', 'C']],
  ['a new line beside a colleague’s', { addressLine4: 'D' }, ['A', 'B', 'C', 'X'], ['A', 'B', 'C', 'D', 'X']],
  ['lines that moved up', { addressLine1: 'B', addressLine2: 'D' }, ['A', 'B', 'C'], ['B', 'D', 'C']],
  ['lines that moved up beside a colleague’s', { addressLine1: 'B', addressLine2: 'D' }, ['A', 'B', 'X'], ['B', 'D', 'X']],
  ['an exchange whose answer was lost', { addressLine1: 'B', addressLine2: 'A' }, ['B', 'A', 'C'], ['B', 'A', 'C']],
  ['a new line whose answer was lost', { addressLine4: 'D' }, ['A', 'B', 'C', 'D'], ['A', 'B', 'C', 'D']],
])('saving the address keeps the lines that were not changed here: %s', (_, typed, now, sent) => {
  // If line A is retyped as 'a' and the server now has X, B, C, then X is text the form never
  // loaded, so 'a' replaces it. If the server has B, C, the line in first place is a known one, so
  // 'a' is inserted before it. The exchange row needs the early return for an address that already
  // matches: looking up the old texts again would swap B, A back to A, B.
  expect(labDetails(typed, fieldsOf(withLines('A', 'B', 'C')), withLines(...now)).addressLines).toEqual(sent);
});
