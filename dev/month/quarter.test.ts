// Runs three months of a lab, and compares them with results calculated by hand. Events that cross the end of a month must count
// exactly once.
import type { ClientStatement } from '@orvane/contracts';
import { sum } from '@orvane/domain';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { booksOf } from '../lab-server/src/books/lab-books.ts';
import { expectAgreement, expectMoneyAccounted } from '../lab-server/test/agreement.ts';
import { type MonthLab, openLab, rupees } from './lab.ts';
import { april, february, march } from './quarter.ts';
import { hereAndAtServer, instants } from './reports.ts';
import { HOSPITAL, NURSING_HOME, OUTLAB, SUPPLIER } from './weeks.ts';

/**
 * Plays February, March and April on one lab and checks the money at each month's edges. Each
 * month's function needs the record ids returned by the one before, so `beforeAll` nests the
 * calls, and the tests then only read. The expected figures are fixed numbers, so a change to an
 * amount in `quarter.ts` usually changes several of them here.
 */
const FEBRUARY = { from: '2026-02-01', to: '2026-02-28' };
const MARCH = { from: '2026-03-01', to: '2026-03-31' };
const APRIL = { from: '2026-04-01', to: '2026-04-30' };
const QUARTER = { from: FEBRUARY.from, to: APRIL.to };

let lab: MonthLab;
beforeAll(async () => {
  lab = await openLab(FEBRUARY.from);
  await april(lab, await march(lab, await february(lab)));
});
afterAll(() => lab.close());

test('each month keeps the result that it was closed with, though late entries would have changed it', async () => {
  const { api } = lab.office;
  const results = await Promise.all([FEBRUARY, MARCH, APRIL, QUARTER].map(async days => (await api.dayBook(days)).netPaise));
  // A late entry counts in the month that is open when it arrives. For March: sales 2404.50,
  // cancellations -1296.75, supplier -10,000.10, outside lab -49.75 and late February entries
  // +3304.43 give -5637.67. The three months add up to the quarter, which shows that nothing is
  // counted twice.
  expect(results).toEqual([-287_930.1, -5637.67, 9088.15, -284_479.62].map(rupees));
  const closed = await Promise.all(['2026-02', '2026-03'].map(month => api.closedMonth(month)));
  const wouldRead = closed.map(
    ({ resultPaise, late }) => resultPaise + sum(late, ({ plusPaise, minusPaise }) => plusPaise - minusPaise),
  );
  // February's late entries add 3304.43: the last night's sales 1344 less a test cost of 700.25,
  // the voided power bill 12,345.67, the rent correction -9000, travel -999.99 and the refused
  // discount 315. March's only difference is the voided supplier invoice of 10,000.10.
  expect(wouldRead).toEqual([-284_625.67, 4362.43].map(rupees));
});

test('a sale a millisecond before midnight belongs to the old month, and one at midnight to the new month', async () => {
  const statements = await Promise.all([FEBRUARY, MARCH, APRIL].map(days => lab.office.api.collectionStatement(instants(days))));
  // The unpaid amount is the one at the end of each month. February's 796.50 is 397.50 + 315 + 84,
  // though these invoices were paid or cancelled in March. Net cash also includes cash entries:
  // 2048.50 - 45.50 + 1234.56 = 3237.56.
  expect(
    statements.map(({ summary }) => [
      summary.patientInvoiceCount,
      summary.netPaise,
      summary.netCashPaise,
      summary.onlineTotalPaise - summary.patientRefunds.digitalPaise,
      summary.stillUnpaidPaise,
    ]),
  ).toEqual([
    [10, ...[6103.65, 3237.56, 2305.25, 796.5].map(rupees)],
    [5, ...[2404.5, 625, 1451.5, 75].map(rupees)],
    [2, ...[703.5, -40.49, -1026.75, 629.99].map(rupees)],
  ]);
});

test('the debts of clients and vendors are as calculated by hand', async () => {
  const { api } = lab.office;
  const owed = new Map([
    ...(await api.listClientBalances('2026-04')).map(one => [one.clientId, one.owedPaise] as const),
    ...(await api.vendors()).map(one => [one.id, one.owedPaise] as const),
  ]);
  // Negative means overpaid. The supplier's figure is 100,000.50 + 234,567.89 - 350,000, and the
  // hospital's is 302.40 - 300, because its opening balance was voided.
  expect([NURSING_HOME, HOSPITAL, SUPPLIER, OUTLAB].map(id => owed.get(id))).toEqual(
    [-29_495.25, 2.4, -15_431.61, 0].map(rupees),
  );

  const figures = (one: ClientStatement) => [
    one.openingPaise,
    one.changesToEarlierPaise,
    one.billedPaise,
    one.cancelledPaise,
    one.paidPaise,
    one.closingPaise,
  ];
  const statements = await api.clientStatements(NURSING_HOME);
  const firstToLast = statements.toSorted((a, b) => a.number.localeCompare(b.number));
  // February was issued twice with equal figures. The RFT of 399 was cancelled after that, so
  // March shows it as a change to an earlier month and not under its own cancellations.
  expect(firstToLast.map(figures)).toEqual([
    [25_000.75, 0, 651, 0, 5000, 20_651.75].map(rupees),
    [25_000.75, 0, 651, 0, 5000, 20_651.75].map(rupees),
    [20_651.75, -399, 252, 0, 50_000, -29_495.25].map(rupees),
  ]);
});

test('nothing is flagged, all reports agree, and the drawers contain the expected cash', async () => {
  const books = booksOf(lab.server.lab);
  expectMoneyAccounted(books);
  for (const days of [FEBRUARY, MARCH, APRIL, QUARTER]) expectAgreement(books, days);
  await lab.frontDesk.login('anjali');
  for (const counter of lab.counters) {
    expect(await counter.api.listFlags()).toEqual([]);
    expect((await counter.api.drawer()).expectedPaise).toBe(counter.drawer.cashPaise);
    for (const days of [FEBRUARY, MARCH, APRIL]) {
      const { here, atServer } = await hereAndAtServer(counter, days);
      expect(here).toEqual(atServer);
    }
  }
  // The front desk's tally includes 8.50 that went missing and came back. The office's is 1189.06
  // after February, less refunds of 400 and 40.50 and the 700 taken out.
  expect(lab.counters.map(({ drawer }) => drawer.cashPaise)).toEqual([3073.51, 48.56].map(rupees));
});
