// The lab's sales over some days, in total and by group. A payment, refund or cancellation counts on the day when it was made,
// even if the invoice is older.
import type { DayRangeQuery, SalesFigures, SalesGroupBy, SalesQuery, SalesSummary } from '@orvane/contracts';
import { DAY_MS, sum } from '@orvane/domain';
import { formatDay } from '@orvane/templates';
import type { BookInvoice, Books } from '../books/books.ts';
import { isDayInRange, placedOn, statementOf } from './days.ts';

/**
 * One row of the summary before its amounts are calculated. `invoices` also holds invoices from
 * outside the requested days, since their later payments may fall within them.
 */
export interface Group {
  key: string;
  label: string;
  invoices: BookInvoice[];
}

type GroupName = Omit<Group, 'invoices'>;

const ALL: GroupName = { key: 'all', label: 'All invoices' };

/**
 * Each function returns a list, because an invoice can belong to several groups or to none.
 * Grouping by day is excluded, since one invoice can count on several days: when it is placed,
 * paid, refunded or cancelled.
 */
const GROUPS_OF: Record<Exclude<SalesGroupBy, 'day'>, (invoice: BookInvoice) => GroupName[]> = {
  none: () => [ALL],
  'patient-invoice-channel': invoice => [{ key: invoice.patientInvoiceChannelId, label: invoice.patientInvoiceChannelName }],
  client: ({ clientId, clientName }) => [{ key: clientId ?? 'none', label: clientName ?? 'No client' }],
  'patient-invoice-doctor': ({ patientInvoiceDoctorName: name }) => [{ key: name ?? '', label: name ?? 'No doctor' }],
  // An invoice with two tags counts fully in both groups, and one without tags in neither, so the
  // groups need not add up to the total. The set removes repeated tags, which would otherwise add
  // the same invoice to a group twice and double its gross amount.
  tag: ({ tags }) => [...new Set(tags)].map(tag => ({ key: tag, label: tag })),
};

/**
 * The total is calculated from the filtered invoices and not from the groups, so overlapping tags
 * don't inflate it.
 */
export function sales(books: Books, query: SalesQuery): SalesSummary {
  // This filter ignores the days on purpose. Dropping older invoices here would also drop their
  // payments, refunds and cancellations made on the requested days.
  const invoices = books.patientInvoices.filter(isWanted(query));
  return {
    groups:
      query.groupBy === 'day'
        ? salesByDay(books, invoices, query)
        : salesGroups(books, invoices, query, query.groupBy).map(({ group: { key, label }, ...counted }) => ({
            key,
            label,
            ...counted,
          })),
    total: salesFigures(books, invoices, query),
  };
}

/**
 * `patientInvoiceIds` contains only invoices created on the given days. The amounts also include payments, refunds and
 * cancellations that were made on these days for older invoices.
 */
export function salesGroups(
  books: Books,
  invoices: readonly BookInvoice[],
  days: DayRangeQuery,
  by: Exclude<SalesGroupBy, 'day'>,
): { group: Group; figures: SalesFigures; patientInvoiceIds: string[] }[] {
  // A map keeps the order of insertion, so groups appear in the order of their first invoice,
  // which also supplies the label.
  const groups = new Map<string, Group>();
  // Without this entry, a lab with no matching invoices would get no row at all. The filter below
  // keeps the row even if all its amounts are zero.
  if (by === 'none') groups.set(ALL.key, { ...ALL, invoices: [] });
  for (const invoice of invoices) {
    for (const name of GROUPS_OF[by](invoice)) {
      const group = groups.get(name.key) ?? { ...name, invoices: [] };
      group.invoices.push(invoice);
      groups.set(name.key, group);
    }
  }
  return [...groups.values()]
    .map(group => ({ group, ...counted(books, group.invoices, days) }))
    .filter(group => by === 'none' || hasCounted(group));
}

function salesByDay(books: Books, invoices: readonly BookInvoice[], { from, to }: DayRangeQuery): SalesSummary['groups'] {
  // Each day is counted over all the invoices, as a range that starts and ends on that day. Days
  // on which nothing happened are left out.
  return daysFrom(from, to)
    .map(day => ({ key: day, label: formatDay(day), ...counted(books, invoices, { from: day, to: day }) }))
    .filter(hasCounted);
}

/**
 * Both ends are included, hence the added 1: from 2026-03-01 to 2026-03-03 is a difference of 2
 * days and gives 3 entries. Plain dates are parsed as UTC and written back as UTC, so the server's
 * time zone can't shift a day.
 */
const daysFrom = (from: string, to: string): string[] =>
  Array.from({ length: (Date.parse(to) - Date.parse(from)) / DAY_MS + 1 }, (_, place) =>
    new Date(Date.parse(from) + place * DAY_MS).toISOString().slice(0, 10),
  );

const counted = (books: Books, invoices: readonly BookInvoice[], days: DayRangeQuery) => ({
  figures: salesFigures(books, invoices, days),
  patientInvoiceIds: placedOn(invoices, days).map(({ id }) => id),
});

/**
 * An invoice with a price of zero still counts through its id. Payments are recognised by their
 * mode, whatever their sum.
 */
const hasCounted = ({ figures, patientInvoiceIds }: ReturnType<typeof counted>): boolean => {
  const { collectedByMode, cancellationsPaise, refundedPaise } = figures;
  return patientInvoiceIds.length > 0 || cancellationsPaise > 0 || refundedPaise > 0 || Object.keys(collectedByMode).length > 0;
};

export function salesFigures(books: Books, invoices: readonly BookInvoice[], days: DayRangeQuery): SalesFigures {
  const ids = new Set(invoices.map(({ id }) => id));
  // Tests the day of the payment or refund itself, not the day of its invoice.
  const isOfDays = ({ patientInvoiceId, labBusinessDay }: { patientInvoiceId: string; labBusinessDay: string }) =>
    ids.has(patientInvoiceId) && isDayInRange(labBusinessDay, days);
  const placed = placedOn(invoices, days);
  const grossPaise = sum(placed, invoice => invoice.grossPaise);
  const discountPaise = sum(placed, invoice => invoice.discountPaise);
  const serviceChargePaise = sum(placed, invoice => invoice.serviceChargePaise);
  const taxPaise = sum(placed, invoice => invoice.taxPaise);
  // Searches all the given invoices and not just `placed`, so that cancelling an older invoice
  // lowers the net amount of the day of cancellation.
  const cancelled = invoices.filter(({ cancellation }) => cancellation && isDayInRange(cancellation.labBusinessDay, days));
  const cancellationsPaise = sum(cancelled, invoice => invoice.totalPaise);
  const collected = Map.groupBy(books.patientPayments.filter(isOfDays), ({ modeCode }) => modeCode);
  // An invoice with a gross amount of 1000, a discount of 100 and a service charge of 50 adds 950
  // to the net amount of its day. If its total of 950 is cancelled the next day, that day gets
  // -950 and the first day stays unchanged. Refunds are listed separately and don't lower the net
  // amount.
  return {
    grossPaise,
    discountPaise,
    cancellationsPaise,
    netPaise: grossPaise - discountPaise + serviceChargePaise + taxPaise - cancellationsPaise,
    serviceChargePaise,
    taxPaise,
    collectedByMode: Object.fromEntries(
      [...collected].map(([modeCode, payments]) => [modeCode, sum(payments, ({ amountPaise }) => amountPaise)]),
    ),
    refundedPaise: sum(books.patientRefunds.filter(isOfDays), ({ amountPaise }) => amountPaise),
    outstandingPaise: statementOf(books, days, placed).summary.stillUnpaidPaise,
  };
}

/**
 * An invoice must pass all the filters that are set. A filter that is absent or empty lets every
 * invoice through.
 */
const isWanted =
  ({ patientInvoiceChannelId, clientId, patientInvoiceDoctorName, tag }: SalesQuery) =>
  (invoice: BookInvoice): boolean =>
    (!patientInvoiceChannelId || invoice.patientInvoiceChannelId === patientInvoiceChannelId) &&
    (!clientId || invoice.clientId === clientId) &&
    (!patientInvoiceDoctorName || invoice.patientInvoiceDoctorName === patientInvoiceDoctorName) &&
    (!tag || invoice.tags.includes(tag));
