// Error messages for pages that change the lab's setup or finance records on the server.
import { codeOf, NOT_A_DATE, NOT_STARTED, NOT_STORABLE, type RefusalWords, refusalText } from '../words/refusal.ts';

export const PROBLEMS: RefusalWords = {
  OFFLINE: 'No connection. These changes are made on the server, so they need a connection.',
  NEEDS_ONLINE_LOGIN: 'Your online login has ended. Log out and log in online to make changes.',
  NOT_LOGGED_IN: 'That login has ended. Log in again.',
  FORBIDDEN: 'You don’t have permission to do that. Ask an administrator.',
  LAST_ADMIN: 'That would leave nobody able to manage staff. Keep at least one person who can manage staff.',
  CANNOT_GRANT_PERMISSION: 'That gives a permission you don’t hold yourself, so you can’t give it.',
  USERNAME_TAKEN: 'That username is already taken. Choose another.',
  LOGIN_EXISTS: 'This person already has a login. Reload to see it.',
  STAFF_ROLE_IN_USE: 'Someone still has this role. Take it from them first, then remove it.',
  STAFF_ROLE_NAME_TAKEN: 'There is already a role with that name. Choose another.',
  NOT_FOUND: 'That is no longer there. Someone may have changed it. Refresh to see the latest.',
  INVALID_REQUEST: 'That was not accepted. Check what you entered and try again.',
  INVALID_INPUT: NOT_STORABLE,
  INVALID_DATE: NOT_A_DATE,
  NOT_READY: NOT_STARTED,
  SERVER_ERROR: 'The server had a problem. Try again shortly.',
  UPGRADE_REQUIRED: 'This app must be updated first.',
  INVALID_LAB_COMPUTER_ACTIVATION_CODE: 'That activation code is not right, has expired or was already used.',
  TOO_MANY_ATTEMPTS: 'Too many attempts. Wait a few minutes and try again.',
  LAB_COMPUTER_RETIRED: 'That computer was retired. It can’t be changed any more. Refresh to see the latest.',
  ALREADY_RETIRED: 'That computer was already retired. Refresh to see the latest.',
  MONEY_WRITER_FAILED:
    'The money figures could not be brought up to date just now. Try again shortly; if it keeps happening, tell your administrator.',
};

/**
 * Returns the message for an error. `specific` contains the page's own messages, which replace the general ones for the same
 * error codes.
 */
export const problemText = (error: unknown, specific: RefusalWords = {}): string => refusalText(error, specific, PROBLEMS);

/** The error codes that mean that the server can't be used at the moment. */
export const CUT_OFF = ['OFFLINE', 'NEEDS_ONLINE_LOGIN'] as const;
export type CutOff = (typeof CUT_OFF)[number];

export const connectionOrLoginErrorOf = (error: unknown): CutOff | null => CUT_OFF.find(code => code === codeOf(error)) ?? null;
export const isCutOff = (error: unknown): boolean => connectionOrLoginErrorOf(error) !== null;
