import type { RefusalWords } from '../../words/refusal.ts';

/** The error messages for changes of staff and their logins. */
export const PROBLEMS: RefusalWords = {
  CANNOT_CHANGE_OWN_ACCESS:
    'You can’t change your own roles or password here, or deactivate yourself. Ask another administrator.',
  CANNOT_GRANT_LIMIT:
    'That gives a higher discount or refund limit than your own, so you can’t give it. Ask someone whose limit covers it.',
  NO_LOGIN: 'This person has no login, so there is no password to reset. Refresh to see the latest.',
  STAFF_WORKS_AT_OTHER_LABS:
    'This person also works at another lab. Ask a company admin to deactivate them or reset their password.',
  STAFF_NOT_FOUND: 'No one in your company has that username.',
  ALREADY_A_MEMBER: 'This person already works here.',
  STAFF_ONLY_WORKS_HERE: 'This person works only here. Deactivate them instead.',
};
