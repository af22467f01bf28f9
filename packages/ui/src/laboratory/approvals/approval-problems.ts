import { codeOf, type RefusalWords } from '../../words/refusal.ts';
import { CHANGED_ELSEWHERE, ENTRY_PROBLEMS, TEST_SPLIT } from '../entry-problems.ts';

/** The open dialog still contains the old list of tests, so the server would refuse every further attempt. */
const GO_ON = 'Press Cancel to go on with the current list.';

export const PROBLEMS: RefusalWords = {
  ...ENTRY_PROBLEMS,
  FORBIDDEN: 'You don’t have permission to approve results. Ask your administrator.',
  WRONG_SECRET: 'That password or PIN is not right. Nothing was approved. If it was your PIN, try your password.',
  NOT_SUBMITTED: `A test is no longer waiting for approval. The list now shows what is current. ${GO_ON}`,
  LAB_STALE: `Someone else acted on a test first. The list now shows what is current. ${GO_ON}`,
  TEST_SPLIT: `${TEST_SPLIT} ${GO_ON}`,
  NOTHING_TO_SUBMIT: 'A test has no values. Send it back to the bench.',
  END_MISSING: 'The end of a text is missing. Send the test back to the bench.',
  REASON_REQUIRED: 'Write a note saying what to do again.',
};

const STALE: ReadonlySet<string> = new Set(['NOT_SUBMITTED', ...CHANGED_ELSEWHERE]);

/** Whether a request was refused because the screen showed an outdated state of the tests. */
export const isStale = (error: unknown): boolean => STALE.has(codeOf(error));
