/*
 * Checks how an error code becomes a message, across the tables of several pages. A page's own
 * words come first, then the general ones, then those for problems of this computer, and an
 * unknown code ends in `OTHER`.
 */
import { expect, test } from 'vitest';
import { labChangeProblemOf } from '../frame/frame-words.ts';
import { PATIENT_INVOICE_PROBLEMS } from '../invoicing/invoicing-problems.ts';
import { choiceProblem } from '../patients/conflict-words.ts';
import { saveProblem } from '../patients/details-form.tsx';
import { problemText } from '../records/office-problems.ts';
import { serverRefusal } from '../sync/server-refusals.ts';
import { problemOf } from './desk-problems.ts';
import { OTHER } from './refusal.ts';

const refusal = (code: string) => new Error(code);

// `constructor` is a name that every plain object inherits, so it shows that only a table's own
// entries count. The bare string 'OFFLINE' isn't an `Error`, so it isn't read as a code.
test('an error’s message comes from the first table that contains its code, and never shows the code', () => {
  expect(problemOf(refusal('FORBIDDEN'), PATIENT_INVOICE_PROBLEMS)).toBe(PATIENT_INVOICE_PROBLEMS.FORBIDDEN);
  expect(problemOf(refusal('NOT_LOGGED_IN'), PATIENT_INVOICE_PROBLEMS)).toBe('That login has ended. Start again.');
  expect(problemText(refusal('NOT_LOGGED_IN'))).toBe('That login has ended. Log in again.');
  expect(problemText(refusal('INVALID_INPUT'))).toBe(problemOf(refusal('INVALID_INPUT')));
  // `problemText` doesn't use the messages for logins.
  expect([problemText(refusal('BUSY')), problemOf(refusal('constructor')), problemOf('OFFLINE')]).toEqual([OTHER, OTHER, OTHER]);
});

test('every page says when the disk is full, even pages with one message for all other errors', () => {
  const words = [problemOf, problemText, choiceProblem, labChangeProblemOf, saveProblem].map(wordsOf =>
    wordsOf(refusal('DISK_FULL')),
  );
  // The set merges equal messages, so one page with different words would add a second entry and
  // fail.
  expect(new Set(words)).toEqual(new Set(['The disk is full. Free some space, then try again.']));
});

test('the server’s error code is shown only if it is a real reason', () => {
  expect(serverRefusal(null)).toBe(serverRefusal('REFUSED'));
  expect(serverRefusal('toString')).toBe('The server refused this. Its reason: toString.');
});
