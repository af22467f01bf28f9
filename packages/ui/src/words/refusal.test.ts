import { expect, test } from 'vitest';
import { PATIENT_INVOICE_PROBLEMS, serverRefusal } from '../invoicing/invoicing-problems.ts';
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

test('only a reason that the lab’s server gives can be read as its code', () => {
  expect(serverRefusal(null)).toBe(serverRefusal('REFUSED'));
  expect(serverRefusal('toString')).toBe('The server refused this. Its reason: toString.');
});
