import type { RefusalWords } from '../words/refusal.ts';

export const CLEARED = 'Anything you hadn’t saved was cleared.';

export const PROBLEMS: RefusalWords = { INVALID_LOGIN: 'That password is not right.' };
