// Checks a client's payment or opening balance, as typed by the user, before it is sent to the server.
import { DAY, EARLIEST_DAY } from '../../finance/report-days.ts';
import { parseRupees } from '../../words/money-text.ts';

export type TypedEntry = { amount: string; day: string; note: string };

type Words = { amount: string; noDay: string; longAgo: string; laterDay: string };

/**
 * The same checks serve payments and opening balances; only these texts differ.
 */
const PAYMENT: Words = {
  amount: 'Enter the amount in rupees, above zero, such as 5000 or 2500.50.',
  noDay: 'Enter the day it was paid.',
  longAgo: 'The day paid lies before the year 2000. Check its year.',
  laterDay: 'The day paid cannot be after today.',
};
const OPENING: Words = {
  amount: 'Enter the amount in rupees, above zero, such as 25000 or 2500.50.',
  noDay: 'Enter the day it was owed on.',
  longAgo: 'The day owed lies before the year 2000. Check its year.',
  laterDay: 'The day owed cannot be after today.',
};

/**
 * Callers tell the two results apart by whether `problem` is present.
 */
export type Refused = { problem: string };
export type ReadEntry = { amountPaise: number; day: string; note: string | null };

/**
 * Reports only the first problem, in the order amount, `missing`, day. `missing` is the text for a
 * further required choice that was left empty; false or undefined means nothing is missing.
 */
function readEntry(entry: TypedEntry, today: string, words: Words, missing?: string | false): Refused | ReadEntry {
  const { amount, day, note } = entry;
  const amountPaise = parseRupees(amount);
  // A parsed amount of 0 is refused here too, so "0.00" gets the same text as an unreadable
  // amount.
  if (!amountPaise) return { problem: words.amount };
  if (missing) return { problem: missing };
  // Must come before the comparisons below, which compare days as text: an empty day would sort
  // before the earliest day and get the wrong message.
  if (!DAY.test(day)) return { problem: words.noDay };
  if (day < EARLIEST_DAY) return { problem: words.longAgo };
  // Today itself is accepted.
  if (day > today) return { problem: words.laterDay };
  return { amountPaise, day, note: note.trim() || null };
}

/** Returns the payment's data for the server, or the first error in what the user typed. */
export const parseClientPayment = (entry: TypedEntry, modeCode: string, today: string) =>
  readEntry(entry, today, PAYMENT, modeCode === '' && 'Choose how it was paid.');

export const parseOpeningBalance = (entry: TypedEntry, today: string) => readEntry(entry, today, OPENING);
