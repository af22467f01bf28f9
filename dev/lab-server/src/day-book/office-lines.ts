// Makes the day book's lines for what the office enters: expenses, income, vendors' invoices, and payments to vendors.
import type { StoredVoucherEntry } from '@orvane/application';
import { namesById, sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { findCountingDay, wasClosed } from '../books/closed-months.ts';
import { voidOf } from '../books/voids.ts';
import { joinWords } from '../books/words.ts';
import { coveredTests, type VendorInvoice } from '../vendors/covered-tests.ts';
import { entryCategory, vendorCategory } from './categories.ts';
import type { BookLine } from './lines.ts';

export function officeLines(books: Books): BookLine[] {
  const { entries, vendorEntries } = books.records;
  const covered = coveredTests(books);
  const vendors = namesById(books.setup.invoicing.vendors);
  const invoices = vendorEntries.filter(entry => entry.type === 'vendor-invoice');
  return [
    ...entries.flatMap(entry => withVoid(books, entry, entryLine(books, entry))),
    ...invoices.flatMap(invoice => {
      const coveredPaise = covered.has(invoice.id) ? sum(covered.get(invoice.id) ?? [], ({ costPaise }) => costPaise) : null;
      return withVoid(books, invoice, vendorInvoiceLine(books, invoice, coveredPaise, vendors.get(invoice.vendorId) ?? ''));
    }),
  ];
}

type Content = Pick<BookLine, 'kind' | 'amountPaise' | 'notInResultPaise' | 'category' | 'details'>;

function entryLine(books: Books, { kind, vendorId, amountPaise, categoryId, payee, note }: StoredVoucherEntry): Content {
  const details = joinWords(payee, note);
  // The vendor's invoice was already counted as the expense. Its payment only reduces what the lab owes.
  if (vendorId && kind === 'expense')
    return { kind: 'vendor-payment', amountPaise: 0, notInResultPaise: amountPaise, category: null, details };
  const signed = kind === 'expense' ? -amountPaise : amountPaise;
  return { kind, amountPaise: signed, notInResultPaise: 0, category: entryCategory(books, categoryId), details };
}

/**
 * If the invoice is for an outside lab's tests, their expected cost is already in the day book. Then the invoice adds only the
 * difference.
 */
function vendorInvoiceLine(books: Books, invoice: VendorInvoice, coveredPaise: number | null, vendorName: string): Content {
  const { amountPaise, voucherEntryCategoryId, vendorId, note } = invoice;
  const words = coveredPaise === null ? 'Invoice' : 'Invoice against our cost';
  const details = joinWords(vendorName, words, note);
  const ofVendor = { notInResultPaise: 0, category: vendorCategory(books, vendorId), details };
  if (coveredPaise !== null) return { ...ofVendor, kind: 'outlab-difference', amountPaise: coveredPaise - amountPaise };
  const chosen = voucherEntryCategoryId ? entryCategory(books, voucherEntryCategoryId) : null;
  return { ...ofVendor, kind: 'vendor-invoice', amountPaise: -amountPaise, category: chosen ?? ofVendor.category };
}

/**
 * Closed months can't change. If a record is cancelled after its month was closed, a second line in a later month reverses its
 * amount.
 */
function withVoid(books: Books, { id, labBusinessDay }: { id: string; labBusinessDay: string }, content: Content): BookLine[] {
  const { records, setup } = books;
  const taken = records.takenOf(id);
  const line: BookLine = {
    ...content,
    ...findCountingDay(records, labBusinessDay, taken, setup.timeZone),
    clientPaise: 0,
    taxPaise: 0,
    refs: [id],
    voided: null,
    position: taken.position,
  };
  const known = voidOf(records, id);
  if (!known) return [line];
  if (!wasClosed(records, line.day, known.position)) return [{ ...line, voided: known.reason }];
  return [
    line,
    {
      ...line,
      day: findCountingDay(records, known.day, known, setup.timeZone).day,
      late: { belongsDay: labBusinessDay },
      details: joinWords(`Voided: ${line.details}`, known.reason),
      amountPaise: -line.amountPaise,
      notInResultPaise: -line.notInResultPaise,
      position: known.position,
    },
  ];
}
