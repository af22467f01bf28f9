import type { RefusalWords } from '../../words/refusal.ts';

/** The error messages that are only for changing roles. Other errors have the common messages of the setup screens. */
export const PROBLEMS: RefusalWords = {
  CANNOT_CHANGE_OWN_ACCESS:
    'You can’t take role or staff management from yourself, or delete or change the limits of a role you hold. Ask another administrator.',
  CANNOT_GRANT_LIMIT: 'That limit is higher than your own, so you can’t give it. Ask someone whose limit covers it.',
  LAST_ADMIN: 'That would leave nobody able to manage staff. Keep at least one role, held by someone, that can manage staff.',
};
