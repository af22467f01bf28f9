// Texts for the screens about the lab's clients (its business customers): error messages, and functions that format days and
// months.
import { shiftMonth } from '../../finance/report-days.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { monthText } from '../../words/time-text.ts';

export { formatDay as dayText, monthText } from '../../words/time-text.ts';

export const CLIENT_PROBLEMS: RefusalWords = {
  PAYMENT_MODE_NOT_FOUND: 'That payment mode is no longer in use. Choose another.',
  NOT_FOUND: 'That client is no longer there. Refresh to see the latest.',
  FORBIDDEN: 'You don’t have permission to manage clients. Ask an administrator.',
  PATIENT_PAYMENT_ID_TAKEN:
    'An earlier try of this payment was already recorded, with different details. Close this, reload and check the client’s payments before recording it again.',
  OPENING_ID_TAKEN:
    'An earlier try of this opening balance was already recorded, with different details. Close this, reload and check what the client owes before entering it again.',
  REASON_REQUIRED: 'A statement was already issued for this month. Give the reason for issuing it again.',
  ALREADY_VOIDED: 'That opening balance was already voided. Refresh to see the latest.',
};

/** How many months the user can choose from when issuing a monthly statement, including the current month. */
export const MONTHS_SHOWN = 24;

/** The months to choose from, the latest first. */
export const monthsUpTo = (current: string): { value: string; label: string }[] =>
  Array.from({ length: MONTHS_SHOWN }, (_, back) => {
    const value = shiftMonth(current, -back);
    return { value, label: monthText(value) };
  });
