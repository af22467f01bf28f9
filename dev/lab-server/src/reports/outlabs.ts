// The reports on outside labs. One lists the tests sent to an outside lab. The other compares the expected costs of these tests
// with their prices and with the outside labs' invoices.
import type { StoredVendorEntry } from '@orvane/application';
import type {
  DayRangeQuery,
  OutlabCostRow,
  OutlabCosts,
  OutlabLoss,
  Vendor,
  VendorOutlabStatement,
  VendorOutlabStatementLine,
} from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { voidOf } from '../books/voids.ts';
import { isOutlab } from '../sources.ts';
import { placedOn, uncancelledInvoicesOf } from './days.ts';

interface OutlabLine extends VendorOutlabStatementLine {
  /** The price of a test that was sold alone. Null if the test was sold in a package, because only the package has a price. */
  pricePaise: number | null;
}

/** The vendors that run tests for the lab. */
export const outlabs = ({ setup }: Books): Vendor[] => (setup.invoicing.vendors ?? []).filter(({ id }) => isOutlab(setup, id));

/**
 * The outside lab's tests from the invoices of these days, even if their sample isn't collected yet. Tests of cancelled invoices
 * are included, since their samples may have been sent.
 */
export function outlabLines(books: Books, vendorId: string, days: DayRangeQuery): OutlabLine[] {
  return placedOn(books.patientInvoices, days).flatMap(({ records, tests, ...invoice }) =>
    tests
      .filter(({ sourceId }) => books.outlabOf(sourceId)?.id === vendorId)
      .map(test => ({
        labTestId: test.labTestId,
        patientInvoiceId: invoice.id,
        patientInvoiceNumber: invoice.number,
        patientInvoiceDay: invoice.labBusinessDay,
        patientName: invoice.patientName,
        testId: test.testId,
        testName: test.name,
        costPaise: test.costPaise,
        patientInvoiceCancelled: invoice.cancellation !== null,
        pricePaise:
          records.placed.items.find(({ id, kind }) => id === test.patientInvoiceItemId && kind === 'test')?.pricePaise ?? null,
      })),
  );
}

const costOf = (lines: readonly OutlabLine[]): number => sum(lines, ({ costPaise }) => costPaise ?? 0);

export function outlabStatement(books: Books, { id, name }: Vendor, days: DayRangeQuery): VendorOutlabStatement {
  const lines = outlabLines(books, id, days);
  return {
    vendorId: id,
    vendorName: name,
    from: days.from,
    to: days.to,
    lines,
    totalPaise: costOf(lines),
    unpricedCount: lines.filter(({ costPaise }) => costPaise === null).length,
  };
}

/** A vendor's invoice for tests, with the days that it covers. */
type PeriodInvoice = Extract<StoredVendorEntry, { type: 'vendor-invoice' }> & { periodFrom: string; periodTo: string };

const isForPeriod = (entry: StoredVendorEntry): entry is PeriodInvoice =>
  entry.type === 'vendor-invoice' && entry.forTests !== false && Boolean(entry.periodFrom && entry.periodTo);

export function outlabCosts(books: Books, days: DayRangeQuery): OutlabCosts {
  const standing = uncancelledInvoicesOf(books.patientInvoices, days);
  const standingIds = new Set(standing.map(({ id }) => id));
  const sent = outlabs(books)
    .map(vendor => ({ vendor, lines: outlabLines(books, vendor.id, days) }))
    .filter(({ lines }) => lines.length > 0)
    .map(({ vendor, lines }) => ({
      vendor,
      lines,
      alone: lines.filter(({ pricePaise, patientInvoiceId }) => pricePaise !== null && standingIds.has(patientInvoiceId)),
    }));
  return {
    from: days.from,
    to: days.to,
    salesPaise: sum(standing, ({ totalPaise }) => totalPaise),
    outlabs: sent.map(
      ({ vendor, lines, alone }): OutlabCostRow => ({
        vendorId: vendor.id,
        name: vendor.name,
        testCount: lines.length,
        packageTestCount: lines.filter(({ pricePaise }) => pricePaise === null).length,
        unpricedCount: lines.filter(({ costPaise }) => costPaise === null).length,
        billedPaise: sum(alone, ({ pricePaise }) => pricePaise ?? 0),
        aloneCostPaise: costOf(alone),
        costPaise: costOf(lines),
        invoices: periodInvoices(books, vendor.id, days),
      }),
    ),
    losses: sent.flatMap(({ vendor, alone }) => lossesAt(vendor, alone)),
  };
}

const periodInvoices = (books: Books, vendorId: string, days: DayRangeQuery): OutlabCostRow['invoices'] =>
  books.records.vendorEntries
    .filter(isForPeriod)
    .filter(entry => entry.vendorId === vendorId && days.from <= entry.periodFrom && entry.periodTo <= days.to)
    .filter(({ id }) => !voidOf(books.records, id))
    .map(({ id, invoiceNumber = null, periodFrom, periodTo, amountPaise }) => ({
      id,
      invoiceNumber,
      periodFrom,
      periodTo,
      amountPaise,
      ourCostPaise: costOf(outlabLines(books, vendorId, { from: periodFrom, to: periodTo })),
    }));

/** The tests that were sold for less than they cost. Each test has one line for each combination of price and cost. */
function lossesAt(vendor: Vendor, alone: readonly OutlabLine[]): OutlabLoss[] {
  const losses = new Map<string, OutlabLoss>();
  for (const { testId, testName, pricePaise, costPaise } of alone) {
    if (pricePaise === null || costPaise === null || pricePaise >= costPaise) continue;
    const key = `${testId} ${pricePaise} ${costPaise}`;
    const count = (losses.get(key)?.count ?? 0) + 1;
    losses.set(key, { testId, testName, vendorId: vendor.id, vendorName: vendor.name, pricePaise, costPaise, count });
  }
  return [...losses.values()];
}
