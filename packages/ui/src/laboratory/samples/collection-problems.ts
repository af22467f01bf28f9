/*
 * Gives the sentence to show for each code with which a request about samples can be refused.
 * `useCollection` hands the map to `useAttempt`, so collecting, rejecting and undoing share one
 * wording.
 */
import type { RefusalWords } from '../../words/refusal.ts';
import { TEST_SPLIT } from '../entry-problems.ts';

/**
 * Two sentences promise that the screen now shows the current state. That relies on
 * `useCollection` calling `onRefused` after a refusal, so that the invoice is read again.
 */
export const COLLECTION_PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to record samples. Ask your administrator.',
  ALREADY_COLLECTED: 'One of those tests was collected already. It now shows what is current.',
  COLLECTED_BEFORE_PATIENT_INVOICE: 'A sample cannot be collected before its invoice was made.',
  COLLECTED_IN_FUTURE: 'The collection time is later than this computer’s clock. Check the time, or the clock.',
  VALUES_SAVED: 'Results are already saved for this test, so the collection cannot be undone. Reject the sample instead.',
  NOT_YOURS: 'Only the person who recorded this collection can undo it. Reject the sample instead.',
  NOT_COLLECTED: 'That test has no sample collected.',
  TEST_NOT_FOUND: 'That test is no longer on this computer.',
  REASON_REQUIRED: 'Give a reason.',
  LAB_STALE: 'Someone else changed this test first. It now shows what they did.',
  TEST_SPLIT,
  PATIENT_NOT_HELD: 'This patient is not on this computer yet. Wait for it to sync, then try again.',
};
