// Texts and polling intervals of the menu and the header, which surround every page.
import { keyHint } from '@orvane/ui-kit';
import { CLEARED } from '../access/lock-words.ts';
import { knownRefusal, type RefusalWords } from '../words/refusal.ts';

/** The time between two requests for the sync status, in ms. */
export const POLL_MS = 2000;
/** The time between two requests for the number of waiting tasks, in ms. */
export const WAITING_POLL_MS = 60_000;

export const LOCK_LABEL = keyHint('Lock this computer', 'Ctrl + L');
export const REFRESH_LABEL = keyHint('Refresh this screen', 'F5');

export const SCREENS_CHANGED = `Your screens have changed. ${CLEARED}`;

export const PICK_PROBLEMS: RefusalWords = {
  NO_LAB_ACCESS: 'You can no longer reach that lab. Ask your administrator.',
  OFFLINE: 'No connection. The lab can be changed once the server can be reached.',
  NEEDS_ONLINE_LOGIN: 'Your online login has ended. Log out and log in online to change the lab.',
};

/** Returns the error message for a failed switch to another lab. */
export const labChangeProblemOf = (error: unknown): string =>
  knownRefusal(error, PICK_PROBLEMS) ?? 'The lab could not be changed. Try again.';
