// Error messages for new and for saved invoices.
import type { RefusalWords } from '../words/refusal.ts';

/**
 * The sentence is a constant of its own so that code which finds the invoice code absent can show
 * it without a refusal from a request. `COUNTER_PROBLEMS` gives the same text for
 * `NO_INVOICE_CODE`, and `PATIENT_INVOICE_PROBLEMS` inherits it through the spread. That spread
 * must stay first in its object, because later keys win: `FORBIDDEN` and
 * `PATIENT_PAYMENT_EXCEEDS_BALANCE` are worded anew for saved invoices, and would fall back to the
 * counter's words if the spread came after them.
 */
export const NO_CODE_MESSAGE = 'This computer has no invoice code yet. Ask the admin to set one under Computers.';
/**
 * No refusal code in the tables below leads to this sentence, so a screen that needs it must
 * import the constant. It is about a lab with no channels to choose from at all.
 * `PATIENT_INVOICE_CHANNEL_NOT_FOUND` is the other case: a channel was chosen but is no longer in
 * use, so the user can solve it by choosing another. Here only an admin can help, and the text
 * says where.
 */
export const NO_CHANNEL = 'The lab offers no channel, and every invoice needs one. Ask the admin to offer one under Channels.';

/** Errors while the user makes a new invoice: loading the setup, pricing and saving. */
export const COUNTER_PROBLEMS: RefusalWords = {
  NO_INVOICE_CODE: NO_CODE_MESSAGE,
  NO_INVOICING_SETUP: 'This computer has no invoicing setup yet. Wait for it to sync, then try again.',
  NO_CATALOG: 'This computer has no tests yet. Wait for it to sync, then try again.',
  NO_ITEMS: 'Add at least one test or package.',
  PRICE_CHANGED: 'A price has changed. Check the new total, then save again.',
  INVALID_DISCOUNT: 'The discount is more than the invoice, or not a valid amount. Lower it.',
  INVALID_AMOUNT: 'Enter amounts as rupees above zero, such as 350 or 420.50.',
  PATIENT_PAYMENT_EXCEEDS_BALANCE: 'The payments add up to more than the invoice. Lower one of them.',
  PAYMENT_MODE_NOT_FOUND: 'That payment mode is no longer in use. Choose another.',
  PATIENT_INVOICE_DISCOUNT_REASON_NOT_FOUND: 'That discount reason is no longer in use. Choose another.',
  PATIENT_INVOICE_CHANNEL_NOT_FOUND: 'That channel is no longer in use. Choose another.',
  CLIENT_NOT_FOUND: 'That client is no longer under this channel. Choose another.',
  CLIENT_NEEDS_CLIENT: 'Choose the client who pays this invoice.',
  CLIENT_NO_DISCOUNT: 'The client pays this invoice. Remove the discount.',
  CLIENT_NO_PATIENT_PAYMENT: 'The client pays this invoice. Remove the payment.',
  PATIENT_INVOICE_DOCTOR_NOT_FOUND: 'That doctor is no longer in the list. Type the name instead.',
  ITEM_NOT_FOUND: 'A test or package on this invoice is no longer sold here. Remove it and add it again.',
  DUPLICATE_ITEM: 'A test or package is on this invoice twice. Remove one.',
  PATIENT_NOT_FOUND: 'That patient is not on this computer. Find them again.',
  FORBIDDEN: 'You don’t have permission to make invoices. Ask your administrator.',
  PATIENT_PAYMENTS_FORBIDDEN:
    'You don’t have permission to take payments. Save the invoice without a payment, or ask your administrator.',
};

/** Messages shown if a saved invoice can't be loaded, or if its payment, refund or cancellation fails. */
export const PATIENT_INVOICE_PROBLEMS: RefusalWords = {
  ...COUNTER_PROBLEMS,
  PATIENT_PAYMENT_EXCEEDS_BALANCE: 'That is more than the balance due. Lower the amount.',
  PATIENT_REFUND_EXCEEDS_PAID: 'That is more than has been paid, less earlier refunds. Lower the amount.',
  PATIENT_REFUND_OVER_LIMIT: 'That is above your refund limit. An admin can refund this.',
  PATIENT_INVOICE_CANCELLED: 'This invoice is cancelled, so no payment can be taken.',
  ALREADY_CANCELLED: 'This invoice is already cancelled.',
  CLIENT_PAYS: 'The client pays this invoice, so nothing is taken or refunded at the counter.',
  REASON_REQUIRED: 'Give the reason.',
  PATIENT_INVOICE_NOT_FOUND: 'This invoice is not on this computer. If it is new, wait for it to sync, then try again.',
  FORBIDDEN: 'You don’t have permission to do this. Ask your administrator.',
};
