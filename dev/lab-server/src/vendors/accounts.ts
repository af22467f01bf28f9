// Calculates what the lab owes each vendor, with the lines of the vendor's account.
import type { DayRangeQuery, Vendor, VendorBalance, VendorTab } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { wasClosed } from '../books/closed-months.ts';
import { voidOf } from '../books/voids.ts';
import { isDayInRange } from '../reports/days.ts';
import { outlabLines } from '../reports/outlabs.ts';
import { isOutlab } from '../sources.ts';
import { notInvoiced } from './covered-tests.ts';

type Line = VendorTab['lines'][number];
type OwnLine = Pick<Line, 'id' | 'kind' | 'day' | 'amountPaise' | 'note' | 'invoiceNumber' | 'periodFrom' | 'periodTo'>;

export function vendorBalances(books: Books): VendorBalance[] {
  const { vendors = [], vendorCategories } = books.setup.invoicing;
  const categories = new Map(vendorCategories?.map(category => [category.id, category]));
  return vendors.map(({ categoryId = '', ...vendor }) => {
    const lines = vendorLines(books, vendor.id);
    const invoices = lines.filter(({ kind, id }) => kind === 'vendor-invoice' && !voidOf(books.records, id));
    const category = categories.get(categoryId);
    return {
      ...vendor,
      categoryId,
      categoryName: category?.name ?? '',
      categoryKey: category?.key ?? null,
      owedPaise: owed(lines),
      lastInvoiceDay: invoices.at(-1)?.day ?? null,
    };
  });
}

/** Invoices and opening balances raise what the lab owes the vendor, and payments lower it. Reversals do the opposite. */
const owed = (lines: readonly Line[]): number =>
  sum(
    lines.filter(({ voided }) => !voided),
    ({ kind, reversal, amountPaise }) => ((kind === 'vendor-payment') === reversal ? amountPaise : -amountPaise),
  );

/** What the lab owed its vendors at the end of a day. */
export const vendorsOwedOn = (books: Books, lastDay: string): number =>
  sum(books.setup.invoicing.vendors ?? [], ({ id }) =>
    Math.max(0, owed(vendorLines(books, id).filter(({ day }) => day <= lastDay))),
  );

export function vendorTab(books: Books, { id: vendorId, name }: Vendor, days: DayRangeQuery): VendorTab {
  const lines = vendorLines(books, vendorId);
  return {
    id: vendorId,
    name,
    owedPaise: owed(lines),
    broughtForwardPaise: owed(lines.filter(({ day }) => day < days.from)),
    lines: lines
      .filter(({ day }) => isDayInRange(day, days))
      .map(line => ({ ...line, statementTotalPaise: ourTotal(books, vendorId, line) })),
    notInvoiced: isOutlab(books.setup, vendorId) ? openTests(books, vendorId, days.to) : null,
  };
}

/**
 * What an outside lab should charge for the period of its invoice, by the rates entered at this lab. Null if the invoice has no
 * period.
 */
function ourTotal(books: Books, vendorId: string, { periodFrom, periodTo }: Line): number | null {
  if (!periodFrom || !periodTo) return null;
  return sum(outlabLines(books, vendorId, { from: periodFrom, to: periodTo }), ({ costPaise }) => costPaise ?? 0);
}

function openTests(books: Books, vendorId: string, to: string): VendorTab['notInvoiced'] {
  const lines = notInvoiced(books, vendorId, to).map(({ test, invoice, costPaise }) => ({
    labTestId: test.labTestId,
    patientInvoiceNumber: invoice.number,
    testName: test.name,
    patientInvoiceDay: invoice.labBusinessDay,
    costPaise,
  }));
  return { totalPaise: sum(lines, ({ costPaise }) => costPaise), lines };
}

/** All lines of a vendor's account, oldest first. */
function vendorLines(books: Books, vendorId: string): Line[] {
  const { vendorEntries, entries } = books.records;
  const charges = vendorEntries
    .filter(entry => entry.vendorId === vendorId)
    .map((entry): OwnLine => {
      const { id, amountPaise, note } = entry;
      const noPeriod = { invoiceNumber: null, periodFrom: null, periodTo: null };
      if (entry.type === 'vendor-opening-balance') {
        return { id, kind: 'vendor-opening-balance', day: entry.asOf, amountPaise, note, ...noPeriod };
      }
      const { labBusinessDay: day, invoiceNumber = null, periodFrom = null, periodTo = null } = entry;
      return { id, kind: 'vendor-invoice', day, amountPaise, note, invoiceNumber, periodFrom, periodTo };
    });
  const payments = entries
    .filter(entry => entry.vendorId === vendorId && entry.kind === 'expense')
    .map(({ id, labBusinessDay: day, amountPaise, note }): OwnLine => {
      return { id, kind: 'vendor-payment', day, amountPaise, note, invoiceNumber: null, periodFrom: null, periodTo: null };
    });
  return [...charges, ...payments]
    .flatMap(line => withVoid(books, line))
    .sort((a, b) => a.day.localeCompare(b.day) || positionOf(books, a) - positionOf(books, b));
}

const positionOf = ({ records }: Books, { id }: Line): number => records.takenOf(id).position;

/**
 * Returns a record's line in a vendor's account. If the record was cancelled after its month was closed, a second line reverses
 * the first one.
 */
function withVoid({ records }: Books, own: OwnLine): Line[] {
  const line: Line = {
    ...own,
    voided: false,
    late: wasClosed(records, own.day, records.takenOf(own.id).position),
    reversal: false,
  };
  const known = voidOf(records, own.id);
  if (!known) return [line];
  if (!wasClosed(records, own.day, known.position)) return [{ ...line, voided: true, voidReason: known.reason }];
  return [
    { ...line, voidReason: known.reason },
    { ...line, day: known.day, late: wasClosed(records, known.day, known.position), reversal: true, voidReason: known.reason },
  ];
}
