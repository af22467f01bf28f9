// Collects all lines of the lab's day book. If a record arrives after its month was closed, its line is listed on the day of its
// arrival.
import type { DayBookLine } from '@orvane/contracts';
import type { Books } from '../books/books.ts';
import type { Category } from './categories.ts';
import { invoiceLines } from './invoice-lines.ts';
import { officeLines } from './office-lines.ts';

export interface BookLine extends Pick<DayBookLine, 'kind' | 'late' | 'notInResultPaise' | 'details' | 'refs'> {
  day: string;
  /** The amount that the line adds to the day book's result (profit or loss). Negative if the line reduces the result. */
  amountPaise: number;
  /** The part of `amountPaise` from invoices that a client pays instead of the patient. */
  clientPaise: number;
  taxPaise: number;
  category: Category | null;
  /** The reason why the line was voided, or null. A voided line isn't included in the day book's totals. */
  voided: string | null;
  /** The position in the server's log of the first record in this line. The lines of a day are sorted by this position. */
  position: number;
}

export function dayBookLines(books: Books): BookLine[] {
  return [...invoiceLines(books), ...officeLines(books)]
    .filter(({ kind, amountPaise, notInResultPaise }) => kind === 'sale' || amountPaise !== 0 || notInResultPaise !== 0)
    .sort((a, b) => a.position - b.position);
}
