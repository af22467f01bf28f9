// The day book for a range of days: the lines of each day, their totals, and other figures that don't count in these totals.
import type { DayBookLine, DayBookReport, DayRangeQuery, VoidedDayBookLine } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { clientsOwedOn } from '../clients/accounts.ts';
import { isDayInRange, statementOf, uncancelledInvoicesOf } from '../reports/days.ts';
import { outlabs } from '../reports/outlabs.ts';
import { vendorsOwedOn } from '../vendors/accounts.ts';
import { notInvoiced } from '../vendors/covered-tests.ts';
import { type BookLine, dayBookLines } from './lines.ts';

/**
 * Narrows the lines to the range and splits them: live lines make up the totals, while voided ones
 * are just listed. The balance starts at zero with the range's first line, so `netPaise` is the
 * result of the range alone and carries nothing over from earlier days.
 */
export function dayBook(books: Books, range: DayRangeQuery): DayBookReport {
  // Kept whole, because `countedElsewhere` needs lines that belong to a day in the range but may
  // count on a day outside it.
  const lines = dayBookLines(books);
  const ofDays = lines.filter(({ day }) => isDayInRange(day, range));
  // The lines arrive in log order, which can differ from the order of days if something is entered
  // for an earlier day. The sort is stable, so lines of the same day stay in log order.
  const live = ofDays.filter(({ voided }) => voided === null).sort((a, b) => a.day.localeCompare(b.day));
  let balancePaise = 0;
  const shown = live.map(line => {
    balancePaise += line.amountPaise;
    return { day: line.day, line: shownLine(line, balancePaise) };
  });
  const sales = live.filter(({ kind }) => kind === 'sale' || kind === 'cancelled' || kind === 'refund');
  const clientPaysPaise = sum(sales, ({ clientPaise }) => clientPaise);
  return {
    days: [...Map.groupBy(shown, ({ day }) => day)].map(([day, ofDay]) => ({ day, lines: ofDay.map(({ line }) => line) })),
    plusPaise: sum(shown, ({ line }) => line.plusPaise),
    minusPaise: sum(shown, ({ line }) => line.minusPaise),
    netPaise: balancePaise,
    byCategory: byCategory(live),
    sales: {
      patientPaysPaise: sum(sales, ({ amountPaise }) => amountPaise) - clientPaysPaise,
      clientPaysPaise,
      taxPaise: sum(sales, ({ taxPaise }) => taxPaise),
    },
    voided: ofDays.flatMap(voidedLine),
    apart: apart(books, range, live),
    countedElsewhere: lines.flatMap(({ late, refs }) => (late && isDayInRange(late.belongsDay, range) ? refs : [])),
    asOfSeq: String(books.records.position),
  };
}

/**
 * Converts a line for display, with its amount in the plus or the minus column. For a cancellation, the sign of the amount
 * decides the column. For all other lines, their kind decides it.
 */
export function shownLine(line: BookLine, balancePaise: number): DayBookLine {
  const { kind, late, notInResultPaise, details, refs, amountPaise } = line;
  // A reversed expense of 1000 has a positive amount but stays in the minus column as -1000, which
  // lowers that column's total. For every kind, plus less minus gives `amountPaise`.
  const isPlus = kind === 'sale' || kind === 'income' || (kind === 'cancelled' && amountPaise > 0);
  return {
    kind,
    plusPaise: isPlus ? amountPaise : 0,
    minusPaise: isPlus ? 0 : -amountPaise,
    late,
    notInResultPaise,
    details,
    refs,
    balancePaise,
  };
}

/**
 * Returns a list of one line or none, so that `flatMap` can filter and convert in one pass.
 */
export const voidedLine = (line: BookLine): VoidedDayBookLine[] =>
  line.voided === null ? [] : [{ ...shownLine(line, 0), day: line.day, reason: line.voided }];

/**
 * Lines without a category, such as payments to vendors, are left out. Costs are shown as positive
 * numbers: in an expense category, amounts of -2500 and 1000 add up to -1500, which becomes 1500.
 */
function byCategory(lines: readonly BookLine[]): DayBookReport['byCategory'] {
  const sorted = Map.groupBy(lines, ({ category }) => category?.id);
  return [...sorted].flatMap(([categoryId, ofCategory]) => {
    const category = ofCategory[0]?.category;
    if (!categoryId || !category) return [];
    const addedPaise = sum(ofCategory, ({ amountPaise }) => amountPaise);
    const { name, kind } = category;
    return [{ categoryId, name, kind, amountPaise: kind === 'income' ? addedPaise : -addedPaise }];
  });
}

/**
 * `lines` must be the live lines. Then a voided payment to a vendor isn't summed, and a payment
 * reversed after its month was closed is offset by a negative line on the day where the reversal
 * counts.
 */
function apart(books: Books, range: DayRangeQuery, lines: readonly BookLine[]): DayBookReport['apart'] {
  const paidByPatients = uncancelledInvoicesOf(books.patientInvoices, range).filter(({ clientPays }) => !clientPays);
  const ids = new Set(paidByPatients.map(({ id }) => id));
  // Selects payments and refunds of the invoices above, up to the end of the range. A later
  // payment is left out even though its invoice is in the range.
  const byEnd = ({ patientInvoiceId, labBusinessDay }: { patientInvoiceId: string; labBusinessDay: string }) =>
    ids.has(patientInvoiceId) && labBusinessDay <= range.to;
  const amountOf = ({ amountPaise }: { amountPaise: number }) => amountPaise;
  return {
    patientUnpaidPaise: statementOf(books, range).summary.stillUnpaidPaise,
    clientsOwedPaise: clientsOwedOn(books, range.to),
    vendorsOwedPaise: vendorsOwedOn(books, range.to),
    collectedOfSalesPaise: sum(books.patientPayments.filter(byEnd), amountOf) - sum(books.patientRefunds.filter(byEnd), amountOf),
    paidToVendorsPaise: sum(lines, ({ notInResultPaise }) => notInResultPaise),
    vendorsUnbilledPaise: sum(outlabs(books), ({ id }) => sum(notInvoiced(books, id, range.to), ({ costPaise }) => costPaise)),
  };
}
