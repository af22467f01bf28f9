// Checks that all financial reports over some days agree with each other, whatever happened in the lab.
import type { DayRangeQuery } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { expect } from 'vitest';
import type { Books } from '../src/books/books.ts';
import { monthOf } from '../src/books/closed-months.ts';
import { clientBalances, clientDayBook, clientsOutstanding } from '../src/clients/accounts.ts';
import { statementFigures } from '../src/clients/statements.ts';
import { dayBook } from '../src/day-book/report.ts';
import { statementOf, uncancelledInvoicesOf } from '../src/reports/days.ts';
import { clientReport, doctorReport, testReport } from '../src/reports/performance.ts';
import { sales } from '../src/reports/sales.ts';
import { departmentSales, priceAndCost } from '../src/reports/sold-items.ts';
import { vendorBalances, vendorTab } from '../src/vendors/accounts.ts';
import { notInvoiced } from '../src/vendors/covered-tests.ts';

/**
 * Returns a text that sorts after a whole day or month, but before the next one. For example, "2025-03~" comes after "2025-03-31"
 * and before "2025-04-01".
 */
const after = (time: string): string => `${time}~`;

/**
 * Days are compared as text, so these two limits take in any day that a lab will have in its
 * books.
 */
const EVER = { from: '2000-01-01', to: '2999-12-31' };

export function expectAgreement(books: Books, days: DayRangeQuery): void {
  expectSales(books, days);
  expectDayBook(books, days);
  expectClients(books, days);
  expectVendors(books, days);
}

/** Checks that the reports of sales by item, by department and by group show the same total sales as the collection statement. */
function expectSales(books: Books, days: DayRangeQuery): void {
  // Cancelled invoices are left out here, so the reports compared with `gross` must leave them out
  // too.
  const standing = uncancelledInvoicesOf(books.patientInvoices, days);
  const { summary } = statementOf(books, days);
  const gross = sum(standing, ({ grossPaise }) => grossPaise);
  const { tests, packages, discountPaise } = priceAndCost(books, days);
  const departments = departmentSales(books, days, true);
  expect([
    sum(testReport(books, days), ({ amountPaise }) => amountPaise),
    sum(departments.rows, ({ salesPaise }) => salesPaise),
    sum([...tests, ...packages], ({ pricePaise }) => pricePaise),
  ]).toEqual([gross, gross, gross]);
  // A department's cost can be null, which counts as 0 so that both sides can be added up.
  expect(sum(departments.rows, ({ costPaise }) => costPaise ?? 0)).toBe(
    sum([...tests, ...packages], ({ costPaise }) => costPaise),
  );
  // Gross sales are before the discount. For example, 1,000 gross, 100 discount, 50 service charge
  // and no tax must give 950 net.
  expect(gross - discountPaise + summary.serviceChargePaise + summary.taxPaise).toBe(summary.netPaise);

  const { total } = sales(books, { ...days, groupBy: 'none' });
  expect(total.outstandingPaise).toBe(summary.stillUnpaidPaise);
  // Grouping must not change the total, and each invoice must be in exactly one group. An invoice
  // that is lost or counted twice would make the sum of the groups differ from the total.
  for (const groupBy of ['patient-invoice-channel', 'client', 'patient-invoice-doctor', 'day'] as const) {
    const { groups, total: again } = sales(books, { ...days, groupBy });
    expect(again).toEqual(total);
    expect(sum(groups, ({ figures }) => figures.netPaise)).toBe(total.netPaise);
    expect(sum(groups, ({ figures }) => figures.refundedPaise)).toBe(total.refundedPaise);
  }
  expect(sum(doctorReport(books, days), ({ netPaise }) => netPaise)).toBe(total.netPaise);
  expect(sum(clientReport(books, days), ({ cashPaise, creditPaise }) => cashPaise + creditPaise)).toBe(total.netPaise);
}

function expectDayBook(books: Books, days: DayRangeQuery): void {
  const report = dayBook(books, days);
  const lines = report.days.flatMap(day => day.lines);
  expect(report.plusPaise - report.minusPaise).toBe(report.netPaise);
  // The running balance starts at 0 for the range, so its last value is the net result. A range
  // without lines has a result of 0.
  expect(lines.at(-1)?.balancePaise ?? 0).toBe(report.netPaise);
  const byCategory = (kind: 'expense' | 'income') =>
    sum(
      report.byCategory.filter(category => category.kind === kind),
      ({ amountPaise }) => amountPaise,
    );
  const { patientPaysPaise, clientPaysPaise } = report.sales;
  expect(patientPaysPaise + clientPaysPaise + byCategory('income') - byCategory('expense')).toBe(report.netPaise);
  // Payments to vendors are shown on their lines but kept out of the result, so they are compared
  // separately.
  expect(report.apart.paidToVendorsPaise).toBe(sum(lines, line => line.notInResultPaise));

  // Until a month is closed, the day book and the collection statement must show the same sales for each day.
  for (const { day, lines: ofDay } of report.days) {
    // A closing also covers the months before it. With a closing of 2025-03, the days up to
    // 2025-03-31 are skipped, and 2025-04-01 is still checked.
    if (books.records.closings.some(({ month }) => monthOf(day) <= month)) continue;
    // Late lines are left out, because they belong to sales of a month that was already closed.
    const sale = ofDay.find(({ kind, late }) => kind === 'sale' && !late);
    expect(sale?.plusPaise ?? 0).toBe(statementOf(books, { from: day, to: day }).summary.netPaise);
  }
}

/**
 * Checks that all sales were paid or are still owed. Also checks that all expenses come from expense entries, vendors' invoices,
 * or tests that outside labs haven't invoiced yet.
 */
export function expectMoneyAccounted(books: Books): void {
  const { sales: sold, byCategory } = dayBook(books, EVER);
  // What was kept plus what is still due gives the sale. With 700 paid and 300 due, it is 1,000.
  // If the whole 700 must be refunded and nothing is due, it is 0.
  const fromPatients = sum(
    books.patientInvoices.filter(({ clientPays }) => !clientPays),
    ({ money }) => money.paidPaise - money.refundedPaise + money.balanceDuePaise - money.refundDuePaise,
  );
  expect(sold.patientPaysPaise).toBe(fromPatients);
  const { records } = books;
  const clientsOwe = sum(clientBalances(books), ({ owedPaise }) => owedPaise);
  const openings = sum(
    records.clientOpenings.filter(({ id }) => !records.openingVoids.has(id)),
    ({ amountPaise }) => amountPaise,
  );
  // Clients owe their opening balances plus sales minus payments, and this solves that for the
  // sales. With openings of 200, payments of 500 and 700 owed, the sales are 700 - 200 + 500 =
  // 1,000.
  expect(sold.clientPaysPaise).toBe(clientsOwe - openings + sum(records.clientPayments, ({ amountPaise }) => amountPaise));

  const charged = records.vendorEntries.filter(({ id, type }) => type === 'vendor-invoice' && !records.voids.has(id));
  const unbilled = books.setup.invoicing.vendors?.flatMap(({ id }) => notInvoiced(books, id, EVER.to)) ?? [];
  // Expense entries with a vendor are payments for invoices that `charged` already contains, so
  // including them would count the same expense twice.
  const entered = records.entries.filter(({ id, kind, vendorId }) => kind === 'expense' && !vendorId && !records.voids.has(id));
  // With an invoice of 170,000 paise and 40,000 of tests not yet invoiced, the expenses must be
  // 210,000. The uninvoiced part can be negative, when invoiced tests were moved away from the
  // outlab.
  expect(
    sum(
      byCategory.filter(({ kind }) => kind === 'expense'),
      ({ amountPaise }) => amountPaise,
    ),
  ).toBe(sum([...charged, ...entered], ({ amountPaise }) => amountPaise) + sum(unbilled, ({ costPaise }) => costPaise));
}

function expectClients(books: Books, days: DayRangeQuery): void {
  const balances = new Map(clientBalances(books).map(({ clientId, owedPaise }) => [clientId, owedPaise]));
  for (const { clientId, buckets, inHandPaise } of clientsOutstanding(books)) {
    // A client that is missing from `balances` gives undefined here, so the check also fails if
    // the two reports list different clients.
    expect(sum(Object.values(buckets), paise => paise) - inHandPaise).toBe(balances.get(clientId));
  }
  for (const client of books.setup.invoicing.clients) {
    const { broughtForwardPaise, lines, owedPaise } = clientDayBook(books, client, days);
    // Starts just after the last day, so that the amount brought forward includes that day.
    // Starting at `days.to` itself would leave its lines out.
    const { broughtForwardPaise: atEnd } = clientDayBook(books, client, { from: after(days.to) });
    // Invoices and opening balances raise what the client owes, and all other lines lower it.
    // Cancelled ones stay in the list but count as 0.
    const moved = sum(lines, line => {
      if (line.kind === 'patient-invoice') return line.cancelled ? 0 : line.totalPaise;
      if (line.kind === 'opening') return line.voided ? 0 : line.amountPaise;
      return -line.amountPaise;
    });
    expect(broughtForwardPaise + moved).toBe(atEnd);
    expect(owedPaise).toBe(balances.get(client.id));

    const month = monthOf(days.to);
    const statement = statementFigures(books, client.id, month, 12_345);
    // The statement is for the whole month of `days.to`, even if the range ends earlier in it, so
    // it is compared with the balance after the month's last day.
    expect(statement.closingPaise).toBe(clientDayBook(books, client, { from: after(month) }).broughtForwardPaise);
  }
}

function expectVendors(books: Books, days: DayRangeQuery): void {
  for (const { id, owedPaise } of vendorBalances(books)) {
    const vendor = books.setup.invoicing.vendors?.find(one => one.id === id);
    if (!vendor) continue;
    // The range has no real end, because `owedPaise` counts all lines of the account. With
    // `days.to` as the end, any later line would be missing from the sum.
    const { broughtForwardPaise = 0, lines } = vendorTab(books, vendor, { from: days.from, to: EVER.to });
    const standing = lines.filter(({ voided }) => !voided);
    // Uses the same signs as `owed` in the accounts. An invoice counts +1 and its reversal -1,
    // while a payment counts -1 and its reversal +1. An invoice cancelled after its month was
    // closed therefore adds up to 0 over its two lines.
    const moved = sum(
      standing,
      ({ kind, reversal, amountPaise }) => ((kind === 'vendor-payment') === reversal ? 1 : -1) * amountPaise,
    );
    expect(broughtForwardPaise + moved).toBe(owedPaise);
  }
}
