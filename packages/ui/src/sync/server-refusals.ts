// Says why the server refused a change, or why this computer hasn’t sent it yet.
import { ownValue } from '@orvane/domain';
import type { RefusalWords } from '../words/refusal.ts';

/** Reasons why the server refused a change from this computer, or why this computer hasn't sent it yet. */
export const SERVER_REFUSALS: RefusalWords = {
  PATIENT_PAYMENT_EXCEEDS_BALANCE: 'This payment was more than the balance due when it reached the server.',
  PATIENT_REFUND_EXCEEDS_PAID: 'This refund was more than had been paid, less earlier refunds, when it reached the server.',
  PATIENT_REFUND_OVER_LIMIT: 'This refund was above the refund limit of the person who gave it.',
  PATIENT_INVOICE_CANCELLED: 'The invoice had been cancelled before this reached the server.',
  ALREADY_CANCELLED: 'Someone else had already cancelled this invoice.',
  CLIENT_PAYS: 'The client pays this invoice, so nothing is taken or refunded at the counter.',
  TOTALS_MISMATCH: 'The server worked out different totals for this invoice from its tests and prices.',
  DISCOUNT_OVER_LIMIT: 'The discount was above the discount limit of the person who gave it.',
  PATIENT_INVOICE_NUMBER_TAKEN: 'Another invoice already has this number.',
  PATIENT_INVOICE_NUMBER_INVALID: 'This invoice number is not in the form the server expects.',
  PATIENT_INVOICE_NOT_FOUND: 'The server does not have the invoice this belongs to.',
  PATIENT_NOT_FOUND: 'The server does not have the patient on this invoice.',
  CLIENT_NOT_FOUND: 'The client on this invoice is not one the server knows under its channel.',
  PAYMENT_MODE_NOT_FOUND: 'The payment mode is not one the server knows.',
  ACTOR_NOT_PERMITTED: 'The person who made this no longer has permission to make it.',
  ACTOR_DEACTIVATED: 'The person who made this had been deactivated.',
  ACTOR_UNKNOWN: 'The server does not know the person who made this.',
  PATIENT_PAYMENTS_FORBIDDEN: 'The person who made this cannot take payments.',
  CLIENT_PAYS_DISCOUNT: 'The client pays this invoice, so no counter discount can be given on it.',
  CLIENT_NEEDS_CLIENT: 'The client pays this invoice, but no client was picked to send it to.',
  DISCOUNT_STATUS_MISMATCH: 'The invoice’s discount and whether it was given or waiting for approval did not agree.',
  INVALID_DISCOUNT: 'The discount was more than the invoice, or not a valid amount.',
  LAB_BUSINESS_DAY_MISMATCH:
    'The day recorded with this does not match its time in the lab’s time zone. Check this computer’s clock.',
  REFUSED: 'The server refused this.',
  UNIT_REFUSED: 'Not stored: another change saved with it was refused.',
  CONFLICT_IN_UNIT: 'Not stored: another computer had changed this record first, and it was saved together with other changes.',
  UNIT_ALREADY_STORED: 'Not stored: the save it belongs to had already reached the server without it.',
  EVENT_NOT_PUSHABLE: 'This kind of record is made on the server, not sent from a computer.',
  EVENT_TYPE_MISMATCH: 'This record was sent as a kind the server does not take for it.',
  HELD_BY_UNIT: 'Waiting: held with the rest of its save.',
  HELD_BY_REFUSED: 'Waiting: held because an earlier change to the same record was refused.',
};

/** The message for a server's error code. If this version doesn't know the code, the message contains the code itself. */
export function serverRefusal(code: string | null): string {
  // A refused record may carry no code at all: lineOf in not-sent.ts hands its reasonCode to why,
  // which passes null on to here. This check gives such a record a plain sentence and narrows code
  // to a string for the lookup below. Without it, the fallback could print the word null as the
  // reason. A finance record with no code, amount or day therefore reads "Finance record — turned
  // away: The server refused this."
  if (code === null) return 'The server refused this.';
  // The lookup counts only the table's own keys, so a code equal to an inherited member name, such
  // as toString, gets the fallback sentence. The code SOMETHING_NEW gives "The server refused
  // this. Its reason: SOMETHING_NEW." Texts must read well after a colon, because turnedAwayLines
  // puts "Not sent: " or "Held: " in front and why puts "turned away: ". For the two HELD codes,
  // why finds a shorter wording in its own table first, so their "Waiting:" texts reach the user
  // through turnedAwayLines instead.
  return ownValue(SERVER_REFUSALS, code) ?? `The server refused this. Its reason: ${code}.`;
}
