import type { RefusalWords } from '../words/refusal.ts';

export const CLEARED = 'Anything you hadn’t saved was cleared.';

/** A password that was given elsewhere is checked by the lab's server alone, which only the login asks. */
export const PROBLEMS: RefusalWords = {
  INVALID_LOGIN: 'That password is not right. If you were given a new one, log in with it.',
};
