// What was counted in a drawer, from the boxes of the count, and how it differs from what should be there.
import { sum } from '@orvane/domain';
import { formatRupees, numberCharacters, parseRupees } from '../../words/money-text.ts';

/** In rupees. Coins are counted as one amount. */
export const NOTES = [500, 200, 100, 50, 20, 10] as const;
export type Note = (typeof NOTES)[number];

const MOST_DIGITS = 6;

/** What a note's box keeps of a typed text. */
export const digits = (text: string): string => text.replace(/\D/g, '').slice(0, MOST_DIGITS);

/** What a box of rupees keeps of a typed text. Paise alone, typed as ".50", are read only behind a nought. */
export const amountCharacters = (text: string): string => numberCharacters(text).replace(/^\./, '0.');

export const quantity = (text: string): number => (/^\d{1,6}$/.test(text) ? Number(text) : 0);

/** As typed. A total and the notes are never held together: typing one empties the other. */
export interface CountBoxes {
  quantities: Readonly<Partial<Record<Note, string>>>;
  coins: string;
  total: string;
}

export const EMPTY_BOXES: CountBoxes = { quantities: {}, coins: '', total: '' };

export const noteTotal = (note: Note, { quantities }: CountBoxes): number => note * quantity(quantities[note] ?? '') * 100;

export const notesTotal = (boxes: CountBoxes): number =>
  sum(NOTES, note => noteTotal(note, boxes)) + (parseRupees(boxes.coins) ?? 0);

export const countsNotes = ({ quantities, coins }: CountBoxes): boolean =>
  coins !== '' || NOTES.some(note => (quantities[note] ?? '') !== '');

/** Null while nothing that can be read was counted. */
export function countedPaise(boxes: CountBoxes): number | null {
  if (boxes.total !== '') return parseRupees(boxes.total);
  return countsNotes(boxes) ? notesTotal(boxes) : null;
}

export function differenceText(differencePaise: number): string {
  if (differencePaise === 0) return 'The count tallies.';
  return `${differencePaise < 0 ? 'Short' : 'Over'} by ${formatRupees(Math.abs(differencePaise))}.`;
}
