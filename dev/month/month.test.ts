// Runs a month of a lab through the requests of its windows. Afterwards every figure must agree on both computers and the server.
import { sum } from '@orvane/domain';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { booksOf } from '../lab-server/src/books/lab-books.ts';
import { expectAgreement, expectMoneyAccounted } from '../lab-server/test/agreement.ts';
import { type MonthLab, openLab, rupees } from './lab.ts';
import { hereAndAtServer, serverReports } from './reports.ts';
import {
  billsArePaid,
  HOSPITAL,
  NURSING_HOME,
  OUTLAB,
  resultsGoOut,
  SUPPLIER,
  theConnectionFails,
  theLabOpens,
  theMonthCloses,
  thingsGoWrong,
} from './weeks.ts';

/**
 * Drives one simulated lab through October in `beforeAll` and then checks the figures that are
 * left. The steps in `weeks.ts` share the lab and build on each other's records, so they run one
 * after another. The tests bill nothing themselves. They read reports through the two computers
 * and the books directly from the server, and compare them with each other and with sums worked
 * out by hand.
 */
const OCTOBER = { from: '2026-10-01', to: '2026-10-31' };

let lab: MonthLab;
beforeAll(async () => {
  lab = await openLab(OCTOBER.from);
  for (const week of [theLabOpens, resultsGoOut, thingsGoWrong, billsArePaid, theConnectionFails, theMonthCloses])
    await week(lab);
  // The user at the front desk may not see reports, so the manager logs in there.
  await lab.frontDesk.login('anjali');
});
afterAll(() => lab.close());

test('nothing was refused, left unsent or flagged', async () => {
  for (const { api } of lab.counters) {
    expect(await api.syncStatus()).toMatchObject({ pending: 0, refused: 0, conflicts: 0, lastError: null });
    expect(await api.listFlags()).toEqual([]);
  }
});

test('the reports agree with each other', () => {
  const books = booksOf(lab.server.lab);
  expectMoneyAccounted(books);
  expectAgreement(books, OCTOBER);
});

test('the month has the results that were calculated by hand', async () => {
  const { dayBook, statement, closedMonth, clients, vendors, clientStatements } = await serverReports(lab.office, OCTOBER);
  // The patients' payments of four ordinary days, and the other sales in `weeks.ts`.
  const patientsPay = rupees(4 * 5809 + 200 + (399.5 + 300 + 550) + (441 + 113.4 + 1416.56));
  // The 252 is the nursing home's CBC of 31 October, 240 plus 5% tax. Its cancellation reached the
  // server only after the month was closed, so the sale still counts here.
  const clientsPay = rupees(4 * (240 + 288) + 252);
  const spent = rupees(45.5 + 18_000 + 205 + 7350.25 + 2900);
  // The 320 is the scrap income. The bank payment of 10,000 to the supplier is missing from
  // `spent`, because the invoice of 7350.25 already counts as the cost. In rupees: 26,656.46 +
  // 2364 + 320 - 28,500.75 = 839.71.
  const resultPaise = patientsPay + clientsPay + rupees(320) - spent;
  expect(dayBook.sales).toMatchObject({ patientPaysPaise: patientsPay, clientPaysPaise: clientsPay });
  expect([dayBook.netPaise, closedMonth.resultPaise]).toEqual([resultPaise, resultPaise]);
  // Late records are listed beside the closed result and do not change it. The sale is an HB of 80
  // plus 5% tax, billed without a connection. `sort()` compares the pairs as text, so the expected
  // rows are in alphabetical order of kind.
  expect(closedMonth.late.map(({ kind, plusPaise, minusPaise }) => [kind, plusPaise - minusPaise]).sort()).toEqual([
    ['cancelled', -rupees(252)],
    ['expense', -rupees(1234.56)],
    ['sale', rupees(84)],
  ]);
  // Each of the four ordinary days leaves 280 unpaid, but the office collected one of these debts
  // on 16 October.
  expect(statement.summary.stillUnpaidPaise).toBe(rupees(3 * 280));

  const owed = new Map([
    ...clients.map(one => [one.clientId, one.owedPaise] as const),
    ...vendors.map(one => [one.id, one.owedPaise] as const),
  ]);
  // Each sum is the opening balance plus charges minus payments. The hospital paid more than it
  // was billed, 1152 - 2000 = -848, so a negative figure is expected there.
  expect([NURSING_HOME, HOSPITAL, SUPPLIER, OUTLAB].map(id => owed.get(id))).toEqual([
    rupees(1200 + 4 * 240 - 1500),
    rupees(4 * 288 - 2000),
    rupees(5000 + 7350.25 - 10_000),
    rupees(2900),
  ]);
  // The statement was issued before the last cancellation was known.
  expect(clientStatements.map(({ closingPaise }) => closingPaise)).toEqual([rupees(1200 + 4 * 240 + 252 - 1500)]);
});

test('both computers show the same reports, and their own records equal those of the server', async () => {
  const { frontDesk, office, counters } = lab;
  expect(await serverReports(frontDesk, OCTOBER)).toEqual(await serverReports(office, OCTOBER));
  for (const counter of counters) {
    const { here, atServer } = await hereAndAtServer(counter, OCTOBER);
    expect(here).toEqual(atServer);
    // `drawer.cashPaise` is the simulation's own tally of the cash, so this compares the program's
    // books with an independent figure.
    expect((await counter.api.drawer()).expectedPaise).toBe(counter.drawer.cashPaise);
  }
});

test('both computers have the same invoices, whose balances add up to the unpaid amount in the statement', async () => {
  // The weeks bill 52 patients, so the limit of 200 leaves none out. If the simulation grows past
  // the limit, the sum below will be too low.
  const [atFrontDesk, atOffice] = await Promise.all(lab.counters.map(({ api }) => api.listPatientInvoices({ limit: 200 })));
  expect(atFrontDesk).toEqual(atOffice);
  const { summary } = (await serverReports(lab.office, OCTOBER)).statement;
  // The list has no date filter. It can equal October's figure because no patient is billed in
  // November.
  expect(sum(atOffice ?? [], ({ state }) => state.balanceDuePaise)).toBe(summary.stillUnpaidPaise);
});
