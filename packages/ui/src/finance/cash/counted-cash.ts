// Adds up the cash that was typed into the count dialog, and describes its difference from the expected amount.
import { sum } from '@orvane/domain';
import { formatRupees, keepNumberCharacters, parseRupees } from '../../words/money-text.ts';

/** The banknotes that are counted, by their value in rupees. Coins are entered as one amount. */
export const NOTES = [500, 200, 100, 50, 20, 10] as const;
export type Note = (typeof NOTES)[number];

const MOST_DIGITS = 6;

/** Keeps only the digits of a typed number of banknotes, and at most six digits. */
export const digits = (text: string): string => text.replace(/\D/g, '').slice(0, MOST_DIGITS);

/**
 * Removes everything except digits, ".", "," and "-". Turns ".50" into "0.50", because `parseRupees` needs a digit before the
 * point.
 */
export const keepAmountCharacters = (text: string): string => keepNumberCharacters(text).replace(/^\./, '0.');

export const quantity = (text: string): number => (/^\d{1,6}$/.test(text) ? Number(text) : 0);

/**
 * The texts typed in the dialog for counting cash. Typing a total clears the banknotes and coins, and typing banknotes or coins
 * clears the total.
 */
export interface CountBoxes {
  quantities: Readonly<Partial<Record<Note, string>>>;
  coins: string;
  total: string;
}

export const EMPTY_BOXES: CountBoxes = { quantities: {}, coins: '', total: '' };

export const banknoteTotalPaise = (note: Note, { quantities }: CountBoxes): number =>
  note * quantity(quantities[note] ?? '') * 100;

export const notesTotal = (boxes: CountBoxes): number =>
  sum(NOTES, note => banknoteTotalPaise(note, boxes)) + (parseRupees(boxes.coins) ?? 0);

export const hasNotesOrCoins = ({ quantities, coins }: CountBoxes): boolean =>
  coins !== '' || NOTES.some(note => (quantities[note] ?? '') !== '');

/**
 * Returns the typed total, or else the sum of the typed banknotes and coins. Null if nothing was typed, or if the typed total is
 * invalid. An invalid amount of coins counts as 0, as in the sum that the dialog shows.
 */
export function countedPaise(boxes: CountBoxes): number | null {
  if (boxes.total !== '') return parseRupees(boxes.total);
  return hasNotesOrCoins(boxes) ? notesTotal(boxes) : null;
}

export function differenceText(differencePaise: number): string {
  if (differencePaise === 0) return 'The count tallies.';
  return `${differencePaise < 0 ? 'Short' : 'Over'} by ${formatRupees(Math.abs(differencePaise))}.`;
}
