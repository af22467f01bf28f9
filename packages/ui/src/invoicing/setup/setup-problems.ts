/*
 * Holds the sentences shown when a change to the setup is refused, each under its refusal code.
 */
import type { RefusalWords } from '../../words/refusal.ts';

export const CODE_TAKEN = 'That code is already in the list. Edit its row instead.';

export const SETUP_PROBLEMS: RefusalWords = {
  NOT_FOUND: 'That is no longer there. Someone may have changed it. Refresh to see the latest.',
  CODE_TAKEN,
  FORBIDDEN: 'You don’t have permission to change this setup.',
};
