// The sales reports for a range of days, grouped by doctor, by client, and by test or package.
import type { ClientReport, DayRangeQuery, PatientInvoiceDoctorReport, SalesFigures, TestReport } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { placedOn, uncancelledInvoicesOf } from './days.ts';
import { salesFigures, salesGroups } from './sales.ts';

const collectedPaise = ({ collectedByMode }: SalesFigures): number => sum(Object.values(collectedByMode), paise => paise);

export function doctorReport(books: Books, days: DayRangeQuery): PatientInvoiceDoctorReport {
  return salesGroups(books, books.patientInvoices, days, 'patient-invoice-doctor').map(
    ({ group, figures, patientInvoiceIds }) => ({
      patientInvoiceDoctor: group.label,
      patientInvoiceCount: patientInvoiceIds.length,
      testCount: sum(placedOn(group.invoices, days), ({ tests }) => tests.length),
      grossPaise: figures.grossPaise,
      discountPaise: figures.discountPaise,
      netPaise: figures.netPaise,
      collectedPaise: collectedPaise(figures),
      patientInvoiceIds,
    }),
  );
}

/** Sales by client. "Cash" is what patients pay themselves, and "credit" is what the client pays. */
export function clientReport(books: Books, days: DayRangeQuery): ClientReport {
  return salesGroups(books, books.patientInvoices, days, 'client').map(({ group, figures, patientInvoiceIds }) => {
    const onCredit = group.invoices.filter(({ clientPays }) => clientPays);
    const creditPaise = salesFigures(books, onCredit, days).netPaise;
    const creditCount = placedOn(onCredit, days).length;
    return {
      client: group.label,
      totalPaise: figures.netPaise,
      discountPaise: figures.discountPaise,
      cashPaise: figures.netPaise - creditPaise,
      creditPaise,
      collectedPaise: collectedPaise(figures),
      balancePaise: figures.outstandingPaise + creditPaise,
      cashDrawerCount: patientInvoiceIds.length - creditCount,
      creditCount,
      totalCount: patientInvoiceIds.length,
      patientInvoiceIds,
    };
  });
}

/** Sales by test and package, with one line for each price at which an item was sold. */
export function testReport(books: Books, days: DayRangeQuery): TestReport {
  const sold = uncancelledInvoicesOf(books.patientInvoices, days).flatMap(({ id, items }) =>
    items.map(item => ({ patientInvoiceId: id, ...item })),
  );
  const lines = Map.groupBy(sold, ({ kind, itemId, pricePaise }) => `${kind} ${itemId} ${pricePaise}`);
  return [...lines.values()].map(items => ({
    name: items.at(-1)?.name ?? '',
    count: items.length,
    amountPaise: sum(items, ({ pricePaise }) => pricePaise),
    patientInvoiceIds: items.map(({ patientInvoiceId }) => patientInvoiceId),
  }));
}
