import type { RefusalWords } from '../../words/refusal.ts';

export const SETUP_PROBLEMS: RefusalWords = {
  NOT_FOUND: 'That is no longer there. Someone may have changed it. Refresh to see the latest.',
  FORBIDDEN: 'You don’t have permission to change this setup.',
};
