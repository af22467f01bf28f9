import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { TEST_SPLIT } from '../entry-problems.ts';

/**
 * The error messages for the actions on a test, such as reopening it. Also used if the settings for an invoice's payments can't
 * be loaded.
 */
export const PROBLEMS = {
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  REASON_REQUIRED: 'Give a reason.',
  NOT_BREACHED: 'That test is not late.',
  NOT_NOT_DONE: 'This test is already reopened.',
  TEST_NOT_FOUND: 'That test is no longer on this computer.',
  LAB_STALE: 'Someone else changed this test first. It now shows what they did.',
  TEST_SPLIT,
  SOURCE_NOT_AVAILABLE: ENTRY_PROBLEMS.SOURCE_NOT_AVAILABLE,
} satisfies RefusalWords;
