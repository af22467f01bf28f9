import type { RefusalWords } from '../words/refusal.ts';

export const CLEARED = 'Anything you hadn’t saved was cleared.';

/**
 * Error messages of the lock screen. A password changed on another computer only works on the login page, because only the server
 * knows it.
 */
export const PROBLEMS: RefusalWords = {
  INVALID_LOGIN: 'That password is not right. If you have a new one, choose Log in online.',
};
