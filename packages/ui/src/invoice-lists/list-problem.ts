import { problemOf } from '../words/desk-problems.ts';
import type { RefusalWords } from '../words/refusal.ts';

const PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  NOT_CLAIMABLE: 'That test can no longer be claimed: it has no sample collected, or it is already released.',
  TEST_NOT_FOUND: 'That test is no longer on this computer.',
};

/**
 * The message for a list of invoices when requests were refused. If several requests were refused, the message only gives the
 * first reason.
 */
export function listProblem(...refusals: unknown[]): string | null {
  const refusal = refusals.find(one => one !== null);
  return refusal === undefined ? null : problemOf(refusal, PROBLEMS);
}
