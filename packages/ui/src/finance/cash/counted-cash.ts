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
 * Keeps only the characters of an amount in rupees. Turns ".50" into "0.50", because `parseRupees` needs a digit before the
 * point.
 */
export const keepAmountCharacters = (text: string): string => keepNumberCharacters(text).replace(/^\./, '0.');

export const quantity = (text: string): number => (/^\d{1,6}$/.test(text) ? Number(text) : 0);

/** The typed texts of the count dialog. Typing a total clears the notes and coins, and typing notes or coins clears the total. */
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
 * Returns the counted amount. Null if nothing was entered, or if the entered total is invalid. If the amount of coins is invalid,
 * only the banknotes are counted, as in the total that the dialog shows.
 */
export function countedPaise(boxes: CountBoxes): number | null {
  if (boxes.total !== '') return parseRupees(boxes.total);
  return hasNotesOrCoins(boxes) ? notesTotal(boxes) : null;
}

export function differenceText(differencePaise: number): string {
  if (differencePaise === 0) return 'The count tallies.';
  return `${differencePaise < 0 ? 'Short' : 'Over'} by ${formatRupees(Math.abs(differencePaise))}.`;
}
