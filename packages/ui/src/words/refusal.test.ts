import { expect, test } from 'vitest';
import { pickProblemOf } from '../frame/frame-words.ts';
import { PATIENT_INVOICE_PROBLEMS, serverRefusal } from '../invoicing/invoicing-problems.ts';
import { choiceProblem } from '../patients/conflict-words.ts';
import { saveProblem } from '../patients/details-form.tsx';
import { problemText } from '../records/office-problems.ts';
import { problemOf } from './desk-problems.ts';
import { OTHER } from './refusal.ts';

const refusal = (code: string) => new Error(code);

test('a refusal is worded by the first table that knows it, and never by its code', () => {
  expect(problemOf(refusal('FORBIDDEN'), PATIENT_INVOICE_PROBLEMS)).toBe(PATIENT_INVOICE_PROBLEMS.FORBIDDEN);
  expect(problemOf(refusal('NOT_LOGGED_IN'), PATIENT_INVOICE_PROBLEMS)).toBe('That login has ended. Start again.');
  expect(problemText(refusal('NOT_LOGGED_IN'))).toBe('That login has ended. Log in again.');
  expect(problemText(refusal('INVALID_INPUT'))).toBe(problemOf(refusal('INVALID_INPUT')));
  // The server's screens never ask the table of logins.
  expect([problemText(refusal('BUSY')), problemOf(refusal('constructor')), problemOf('OFFLINE')]).toEqual([OTHER, OTHER, OTHER]);
});

test('a full disk is named on every screen, also where others have one sentence for all', () => {
  const words = [problemOf, problemText, choiceProblem, pickProblemOf, saveProblem].map(wordsOf => wordsOf(refusal('DISK_FULL')));
  expect(new Set(words)).toEqual(new Set(['The disk is full. Free some space, then try again.']));
});

test('only a reason that the lab’s server gives can be read as its code', () => {
  expect(serverRefusal(null)).toBe(serverRefusal('REFUSED'));
  expect(serverRefusal('toString')).toBe('The server refused this. Its reason: toString.');
});
