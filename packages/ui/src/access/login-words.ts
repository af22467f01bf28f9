import type { RefusalWords } from '../words/refusal.ts';

/** How often the login page and the lock screen check the sync status, in ms. */
export const POLL_MS = 5000;

export type LoginStep = 'credentials' | 'pin' | 'password-change';

export const TITLES: Record<LoginStep, string> = {
  credentials: 'Log in',
  pin: 'Log in',
  'password-change': 'Choose a new password',
};

export const METHODS: readonly { value: Exclude<LoginStep, 'password-change'>; label: string }[] = [
  { value: 'credentials', label: 'Password' },
  { value: 'pin', label: 'PIN' },
];

export const OFFLINE_NOTE = 'Offline: use the password last used on this computer.';
export const PIN_HINT = 'A PIN works only on a computer where you have logged in before.';
export const FORGOT = 'Forgot it? Someone who manages staff can give you a temporary password from Setup › Staff and roles.';
/**
 * Shown after a failed login while the lab's server refuses this computer. The password may be right, so the message doesn't call
 * it wrong.
 */
export const REFUSED_COMPUTER_PROBLEMS: RefusalWords = {
  INVALID_LOGIN:
    'Use the password you last used on this computer. If you have never logged in on this computer, you can’t log in now.',
  CONNECT_TO_LOG_IN: 'You can’t log in until this computer is allowed to sync again.',
};
/**
 * Shown after a failed login on a computer that must be updated. Below the lab's minimum version, the server checks no logins. If the
 * update is only needed to read newer records, it does.
 */
export const OUTDATED_COMPUTER_PROBLEMS: RefusalWords = {
  INVALID_LOGIN: 'This login did not work. Until this computer is updated, it may only accept the password you last used on it.',
  CONNECT_TO_LOG_IN: 'You can’t log in on this computer before the update.',
};
export const LOG_IN_AGAIN = 'Log in again with your new password.';

export const PASSWORD_PROBLEMS: RefusalWords = {
  NEEDS_ONLINE_LOGIN: 'That login has ended. Start again.',
  INVALID_REQUEST: 'That password was not accepted. A password needs at least 10 characters.',
  PASSWORDS_DIFFER: 'The two passwords do not match. Enter them again.',
};
