/*
 * Holds the sentences that the cash screens show when a request is refused or an amount is
 * invalid, keyed by refusal code.
 */
import type { RefusalWords } from '../../words/refusal.ts';

/**
 * `satisfies` checks the table against `RefusalWords` but keeps its exact keys, so reading a key
 * that isn't listed doesn't compile.
 */
export const CASH_PROBLEMS = {
  REASON_REQUIRED: 'The count does not match what the drawer should hold. Give the reason.',
  NOT_A_COUNTER: 'This computer has no invoice code, so it has no cash drawer.',
  FORBIDDEN: 'You don’t have permission to do this. Ask your administrator.',
  OFFLINE: 'No connection. The cash mismatch list is read from the server, so it needs a connection.',
  DRAWER_NOT_HELD:
    'This computer no longer has the cash records of these days. Choose later days, or choose this counter’s code under Drawer.',
  NEGATIVE_COUNT: 'The counted amount cannot be below zero.',
  /** The screens show this message themselves, before they send a request. */
  INVALID_AMOUNT: 'Enter amounts as rupees above zero, such as 350 or 420.50.',
} satisfies RefusalWords;

export const NO_DRAWER = CASH_PROBLEMS.NOT_A_COUNTER;
