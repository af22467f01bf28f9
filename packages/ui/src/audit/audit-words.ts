// The texts that describe the entries of the audit log.
import type { AuditEntry } from '@orvane/contracts';
import { ownValue } from '@orvane/domain';
import { exactWhenText, shortWhenText } from '../words/date-texts.ts';
import type { RefusalWords } from '../words/refusal.ts';

/** The text for each action in the audit log, in the order in which the log's filter lists the actions. */
export const ACTIONS: Readonly<Record<string, string>> = {
  'staff-login.offline': 'Logged in offline',
  'staff-login.failed': 'Failed login',
  'staff-login-pin.set': 'Set a PIN',
  'staff-login-pin.disabled': 'PIN turned off after wrong tries',
  'staff-session.unlocked': 'Unlocked',
  'staff-session.locked': 'Locked the screen',
  'sensitive.confirmed': 'Confirmed a sensitive action',
  'sensitive.refused': 'Refused a sensitive action',
  'conflict.discarded': 'Discarded a held change',
  'conflict.applied-mine': 'Applied a held change',
  'conflict.cleared': 'Cleared a held change',
  'conflict.resolved': 'Resolved a conflict',
  'patient.conflict': 'A change conflicted',
  'sync.refused': 'The server refused a change',
  'staff.created': 'Added a staff member',
  'staff.updated': 'Changed a staff member',
  'staff.deactivated': 'Deactivated a staff member',
  'staff.reactivated': 'Reactivated a staff member',
  'staff-login.created': 'Gave a staff member a login',
  'staff.password-reset': 'Reset a staff member’s password',
  'staff.two-factor-reset': 'Reset two-factor authentication',
  'staff-login.required-password-changed': 'Changed a password',
  'staff-login.password-changed': 'Changed their password',
  'staff-session.lab-changed': 'Changed the lab they work in',
  'staff-role.created': 'Added a role',
  'staff-role.updated': 'Changed a role',
  'staff-role.deleted': 'Removed a role',
  'lab-computer-activation-code.created': 'Made an activation code',
  'lab-computer.activated': 'Activated a computer',
};

export const RECORD_TYPES: Readonly<Record<string, string>> = {
  patient: 'Patient',
  staff: 'Staff',
  staffRole: 'Role',
  labComputer: 'Computer',
};

/** The names of record types as they are written within a sentence. */
export const RECORD_WORDS: Readonly<Record<string, string>> = {
  patient: 'patient',
  staff: 'staff member',
  staffRole: 'role',
  labComputer: 'computer',
};

/** The error messages that the audit log screen shows instead of the common ones. */
export const AUDIT_PROBLEMS: RefusalWords = {
  OFFLINE: 'No connection. The audit log is kept on the server, so it needs a connection.',
  NEEDS_ONLINE_LOGIN: 'Your online login has ended. Log out and log in online to see the audit log.',
  FORBIDDEN: 'You don’t have permission to view the audit log.',
  SERVER_ERROR: 'The server had a problem. Try again shortly.',
  UPGRADE_REQUIRED: 'This app must be updated to show the audit log.',
  INVALID_REQUEST: 'Those filters were not accepted. Check them and try again.',
};

export const OTHER_PROBLEM = 'The audit log could not be shown. Try again.';

export const actionText = ({ action }: AuditEntry): string => ownValue(ACTIONS, action) ?? action;

export const whoText = ({ actorName }: AuditEntry): string => actorName ?? 'Someone this server doesn’t know';

export const whereText = ({ labComputerName }: AuditEntry): string =>
  labComputerName === null ? 'From the web or the server' : `On ${labComputerName}`;

/**
 * If the computer's and the server's times differ by more than these milliseconds, both are shown. An offline computer's clock
 * may have been wrong.
 */
const CLOCK_GAP_MS = 60_000;

const clocksDiffer = ({ occurredAt, receivedAt }: AuditEntry): boolean =>
  Math.abs(Date.parse(occurredAt) - Date.parse(receivedAt)) > CLOCK_GAP_MS;

export function whenText(entry: AuditEntry): string {
  const onServer = exactWhenText(entry.receivedAt);
  if (!clocksDiffer(entry)) return onServer;
  return `On the computer: ${exactWhenText(entry.occurredAt)} · On the server: ${onServer}`;
}

/**
 * Returns the entry's time as a short text, for the rows of the table. If the computer's and the server's times differ, the text
 * has both.
 */
export function shortWhen(entry: AuditEntry, now?: Date | string): string {
  const onServer = shortWhenText(entry.receivedAt, now);
  return clocksDiffer(entry) ? `${shortWhenText(entry.occurredAt, now)} · server ${onServer}` : onServer;
}
