// Finds the tests that an outside lab's invoices have covered. An invoice covers the tests of its period that ran at the outside
// lab and aren't covered by an earlier invoice. Without a period, it covers all tests up to its day.
import { type StoredVendorEntry, testSourceId } from '@orvane/application';
import type { BookInvoice, Books, BookTest } from '../books/books.ts';
import { closingPositionOf, findCountingDay, wasClosed } from '../books/closed-months.ts';
import type { TestRecords } from '../books/records.ts';
import { voidOf } from '../books/voids.ts';
import { isOutlab } from '../sources.ts';

export type VendorInvoice = Extract<StoredVendorEntry, { type: 'vendor-invoice' }>;

interface CoveredTest {
  test: BookTest;
  invoice: BookInvoice;
  costPaise: number;
}

/** The machine or outside lab that ran a test. Entries after `position` in the server's log are ignored. */
export function sourceAt({ records }: Books, { test, log }: TestRecords, position: number): string {
  const known = log.filter(({ id }) => records.takenOf(id).position <= position);
  return testSourceId(test, known);
}

/**
 * The tests that are charged on each invoice of an outside lab, by the invoice's id. Invoices for other things than tests are
 * left out.
 */
export function coveredTests(books: Books): Map<string, CoveredTest[]> {
  const { records, setup } = books;
  const covered = new Map<string, CoveredTest[]>();
  const invoices = records.vendorEntries.filter(entry => entry.type === 'vendor-invoice');
  for (const entry of invoices.filter(({ vendorId, forTests }) => forTests !== false && isOutlab(setup, vendorId))) {
    const taken = records.takenOf(entry.id);
    const earlier = invoices.filter(({ id, vendorId }) => {
      const known = voidOf(records, id);
      return vendorId === entry.vendorId && (!known || known.position > taken.position);
    });
    const paidFor = new Set(earlier.flatMap(({ id }) => covered.get(id) ?? []).map(({ test }) => test.labTestId));
    const frozen = closingPositionOf(records, findCountingDay(records, entry.labBusinessDay, taken, setup.timeZone).day);
    covered.set(
      entry.id,
      books.patientInvoices
        .filter(invoice => isCoveredDay(entry, invoice.labBusinessDay) && records.takenOf(invoice.id).position < taken.position)
        .flatMap(invoice => invoice.tests.map(test => ({ invoice, test })))
        .filter(
          ({ test }) =>
            !paidFor.has(test.labTestId) && books.outlabOf(sourceAt(books, test.records, taken.position))?.id === entry.vendorId,
        )
        .map(({ invoice, test }) => ({
          invoice,
          test,
          costPaise: costAt(books, test, entry.vendorId, invoice.labBusinessDay, frozen),
        })),
    );
  }
  return covered;
}

const isCoveredDay = ({ periodFrom, periodTo, labBusinessDay }: VendorInvoice, day: string): boolean =>
  (periodFrom ?? day) <= day && day <= (periodTo ?? labBusinessDay);

function costAt({ setup, costs }: Books, { testId }: BookTest, vendorId: string, day: string, position: number): number {
  const source = setup.sources.find(one => one.vendorId === vendorId);
  return (source && costs.of(testId, source.id, day, position)) ?? 0;
}

/**
 * Lists the tests that an outside lab hasn't invoiced by the day `to`. Invoiced tests that were later moved to another machine or
 * lab are also listed. Their cost is negative, because the outside lab charged for them but doesn't run them.
 */
export function notInvoiced(books: Books, vendorId: string, to: string): CoveredTest[] {
  const open = new Map<string, CoveredTest>();
  const add = (found: CoveredTest, paise: number) => {
    const costPaise = (open.get(found.test.labTestId)?.costPaise ?? 0) + paise;
    open.set(found.test.labTestId, { ...found, costPaise });
  };
  for (const invoice of books.patientInvoices.filter(({ labBusinessDay }) => labBusinessDay <= to)) {
    for (const test of invoice.tests) {
      const costPaise = test.costPaise ?? 0;
      if (books.outlabOf(test.sourceId)?.id === vendorId) add({ test, invoice, costPaise }, costPaise);
    }
  }
  const covered = coveredTests(books);
  for (const entry of books.records.vendorEntries) {
    if (entry.vendorId !== vendorId || entry.type !== 'vendor-invoice' || !standsBy(books, entry, to)) continue;
    for (const found of covered.get(entry.id) ?? []) add(found, -found.costPaise);
  }
  return [...open.values()].filter(({ costPaise }) => costPaise !== 0);
}

/**
 * Whether a vendor's invoice counts in the lab's accounts at the end of a certain day (`to`). An invoice that was cancelled after
 * its month was closed counts until its cancellation. Other cancelled invoices never count.
 */
function standsBy({ records }: Books, { id, labBusinessDay }: VendorInvoice, to: string): boolean {
  if (labBusinessDay > to) return false;
  const known = voidOf(records, id);
  return !known || (wasClosed(records, labBusinessDay, known.position) && known.day > to);
}
