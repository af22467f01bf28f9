// Every line of the lab's day book, on the day on which it counts.
import type { DayBookLine } from '@orvane/contracts';
import type { Books } from '../books/books.ts';
import type { Category } from './categories.ts';
import { invoiceLines } from './invoice-lines.ts';
import { officeLines } from './office-lines.ts';

export interface BookLine extends Pick<DayBookLine, 'kind' | 'late' | 'notInResultPaise' | 'details' | 'refs'> {
  day: string;
  /** What it adds to the result. */
  amountPaise: number;
  /** Of the amount, what stands on invoices that clients pay. */
  clientPaise: number;
  taxPaise: number;
  category: Category | null;
  /** Why it was taken back, after which it counts nowhere. */
  voided: string | null;
  /** The place in the log at which it began. */
  position: number;
}

export function dayBookLines(books: Books): BookLine[] {
  return [...invoiceLines(books), ...officeLines(books)]
    .filter(({ kind, amountPaise, notInResultPaise }) => kind === 'sale' || amountPaise !== 0 || notInResultPaise !== 0)
    .sort((a, b) => a.position - b.position);
}
