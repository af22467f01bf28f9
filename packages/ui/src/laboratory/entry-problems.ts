/*
 * Maps the codes of refused requests to the sentences shown to someone entering results, and names
 * the codes after which the test on the screen is outdated. The two belong together: LAB_STALE and
 * TEST_SPLIT each have a sentence here and are also in the set that calls for reading the test
 * again. That set holds plain strings, so the compiler doesn't notice if a code is renamed in the
 * table but not there.
 */
import type { RefusalWords } from '../words/refusal.ts';

/**
 * The name of this constant is also the refusal code, because `ENTRY_PROBLEMS` takes it in as a
 * shorthand property. Renaming it would change the key in that table, and the sentence would no
 * longer be found under TEST_SPLIT.
 */
export const TEST_SPLIT =
  'This test was worked on two computers. Nothing more can be done on it until someone chooses which work stands.';

/** The messages for refused requests while results are entered. Screens add messages of their own. */
export const ENTRY_PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to enter results. Ask your administrator.',
  TEST_NOT_FOUND: 'That test is no longer on this computer.',
  PATIENT_INVOICE_NOT_FOUND: 'The invoice of this test is not on this computer. Wait for it to sync, then try again.',
  PATIENT_NOT_HELD: 'The patient is not on this computer yet, so no mark can be worked out. Wait for it to sync, then try again.',
  LAB_STALE:
    'Another computer changed this test first. What is typed here is no longer saved: reload the test to see what is current.',
  TEST_SPLIT,
  NOTHING_TO_SUBMIT: 'Nothing is saved for this test yet. Type a value first.',
  END_MISSING: 'The end of a text is missing. Complete the text first.',
  NOT_COLLECTED: 'This test has no sample collected.',
  ALREADY_RELEASED: 'This test is already released. Only a revision can change it.',
  IS_NOT_DONE: 'This test is marked not done. Reopen it first.',
  MANUAL_MODE: 'The lab now approves results before release. Submit again to send this test for approval.',
  AUTOMATIC_MODE: 'The lab now releases results on submit. Submit again to release this test.',
  NOT_A_NUMBER: 'A value in a number field is not a number. Fix it, and it will be saved.',
  NOT_AN_OPTION: 'A value is not one of its choices. Fix it, and it will be saved.',
  UNKNOWN_PARAMETER: 'This test is not as it was on this computer. Go back, open it again, and type the values again.',
  DUPLICATE_PARAMETER: 'This test is not as it was on this computer. Go back, open it again, and type the values again.',
  INVALID_FORMULA: 'A calculated value has a formula that can’t be read. Press F9 on it and type the value.',
  NO_TESTS: 'There is no test to submit.',
  PATIENT_INVOICE_CANCELLED:
    'This invoice was cancelled, so nothing more is saved on it. If it was made again, type the values there.',
};

/** After these errors, the test must be read again, because another computer changed it. */
export const CHANGED_ELSEWHERE: ReadonlySet<string> = new Set(['LAB_STALE', 'TEST_SPLIT']);
