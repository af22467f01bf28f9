// The texts shown if the lab's server refuses a change to a patient's details. The user then decides what to do with the change.
import { ownValue } from '@orvane/domain';
import { codeOf, knownRefusal, RETIRED, type RefusalWords } from '../words/refusal.ts';

/** Shown if typed patient details can't be saved any more, because the rules for them have changed. */
const NOT_AS_TYPED = 'These details can no longer be saved as they were typed. Nothing was changed. Edit the patient instead.';

export const MESSAGES = {
  OFFLINE: 'No connection. Nothing was changed. Try again once connected.',
  NEEDS_ONLINE_LOGIN: 'Your online login has ended. Log out and log in online to resolve changes.',
  FORBIDDEN: 'You don’t have permission to resolve this change.',
  NEEDS_PATIENTS_WRITE: 'Applying this version needs someone who can edit patients.',
  RESOLVE_EARLIER_FIRST: 'Someone who can resolve conflicts must settle the earlier change to this patient first.',
  PATIENT_UNAVAILABLE: 'The server cannot find this patient for this computer. Ask your administrator. Nothing was changed.',
  PATIENT_HAS_INVOICES: 'This patient has invoices, so the record can’t be discarded. Copy it into a new edit instead.',
  CONFLICT_CHANGED: 'This patient changed while you were deciding. The newer version is shown; choose again.',
  TRY_AGAIN: 'This computer is busy syncing. Nothing was changed. Try again in a moment.',
  SERVER_ERROR: 'The server had a problem. Nothing was changed. Try again shortly.',
  LAB_COMPUTER_BLOCKED: 'This computer is not allowed to sync. Ask your administrator. Nothing was changed.',
  LAB_COMPUTER_RETIRED: RETIRED,
  UPGRADE_REQUIRED: 'This app must be updated to resolve changes. Nothing was changed.',
  WAIT_FOR_SYNC: 'A newer edit to this patient is still syncing. Try again in a moment.',
  CONFLICT_NOT_FOUND: 'This change has already been settled.',
  INVALID_PATIENT_DETAILS: NOT_AS_TYPED,
  INVALID_PATIENT_NAME: NOT_AS_TYPED,
  INVALID_PATIENT_SEX: NOT_AS_TYPED,
  INVALID_BIRTH: NOT_AS_TYPED,
  INVALID_AGE: NOT_AS_TYPED,
} satisfies RefusalWords;

const OTHER_PROBLEM = 'That did not work. Nothing was changed. Try again.';

const NO_CONNECTION =
  'No connection. The current version shown is the one saved on this computer and may be out of date. Resolving needs a connection.';

/** The error message if the user tries to resolve a refused change, but this fails. */
export const choiceProblem = (error: unknown): string => knownRefusal(error, MESSAGES) ?? OTHER_PROBLEM;

/** The message if the server's version of a patient can't be read. */
export function serverPatientLoadErrorText(error: unknown): string {
  const code = codeOf(error);
  return (code !== 'OFFLINE' && ownValue<string>(MESSAGES, code)) || NO_CONNECTION;
}

/** Shown if the two versions have different names. They may be two people who share a phone number. */
export const NAMES_DIFFER =
  'All invoices and reports of this patient will show the name that you choose. If these are two people, cancel the wrong invoice and make a new one.';

type Choices = { status: string; region: string; keep: string; apply: string; hint: string };

/** The name of each kind of refused change, and the labels of the two buttons that resolve it. */
export const KINDS: Readonly<Record<'conflict' | 'refused', Choices>> = {
  conflict: {
    status: 'Conflict with a newer version',
    region: 'Conflict',
    keep: 'Keep the current version',
    apply: 'Apply my version',
    hint: 'Keep the current version: your edit is thrown away and the other computer’s change stays. Apply my version: your details replace the current ones. Both choices are recorded in the audit log.',
  },
  refused: {
    status: 'Not sent',
    region: 'Refused change',
    keep: 'Discard this change',
    apply: 'Copy into a new edit',
    hint: 'Discard: the change is thrown away. Copy into a new edit: these details replace the current ones at once, as a new edit by you. Both choices are recorded in the audit log.',
  },
};
