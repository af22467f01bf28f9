import { NOT_STARTED, NOT_STORABLE, type RefusalWords, refusalText } from './refusal.ts';

/**
 * General error messages, for example for login and connection errors. They are used if a page has no message of its own for an
 * error.
 */
export const PROBLEMS: RefusalWords = {
  INVALID_LOGIN: 'That username or password is not right. The first login on a computer must be online.',
  NO_LAB_ACCESS: 'You have no access to this lab. Ask your administrator.',
  TOO_MANY_ATTEMPTS: 'Too many attempts. Wait a few minutes and try again.',
  BUSY: 'The server is busy. Try again in a moment.',
  OFFLINE: 'Could not reach the server. Check this computer’s connection and try again.',
  CONNECT_TO_LOG_IN: 'This login can’t be used offline right now. Connect to the internet and log in online.',
  CLOCK_BEHIND: 'This computer’s clock looks wrong. Correct it, or connect to the internet and log in online.',
  INVALID_PIN: 'That PIN is not right.',
  PIN_UNAVAILABLE: 'The PIN can’t be used right now. Enter the password.',
  PASSWORD_UNCHANGED: 'Choose a password different from the current one.',
  INVALID_REQUEST: 'That was not accepted. Check what you entered and try again.',
  INVALID_INPUT: NOT_STORABLE,
  NOT_READY: NOT_STARTED,
  NEEDS_ONLINE_LOGIN: 'This needs an online login. Log out and log in online.',
  NOT_LOGGED_IN: 'That login has ended. Start again.',
};

/** Returns the message for an error. The page's own messages (`specific`) replace the general ones. */
export const problemOf = (error: unknown, specific: RefusalWords = {}): string => refusalText(error, specific, PROBLEMS);
