// Reads reports, so that automated tests can compare them between computers and the server.
import type { DayRangeQuery } from '@orvane/contracts';
import { drawerLedgerRows } from '@orvane/domain';
import type { Counter } from './lab.ts';
import { HOSPITAL, NURSING_HOME, OUTLAB, SUPPLIER } from './weeks.ts';

export const instants = ({ from, to }: DayRangeQuery) => ({ from: `${from}T00:00:00+05:30`, to: `${to}T23:59:59.999+05:30` });

/** The reports that the server calculates. An automated test checks that every computer gets the same numbers. */
export async function serverReports({ api }: Counter, days: DayRangeQuery) {
  const month = days.to.slice(0, 7);
  return {
    dayBook: await api.dayBook(days),
    statement: await api.collectionStatement(instants(days)),
    sales: await api.salesSummary({ ...days, groupBy: 'day' }),
    doctors: await api.patientInvoiceDoctorPerformance(days),
    clientSales: await api.clientPerformance(days),
    tests: await api.testPerformance(days),
    turnaround: await api.turnaround(days),
    departments: await api.departmentSales(days),
    priceAndCost: await api.priceAndCost(days),
    discountsAndRefunds: await api.discountsAndRefunds(days),
    outlabCosts: await api.outlabCosts(days),
    paidOut: await api.paidOut(days),
    cashMismatches: await api.cashMismatches(days),
    closedMonth: await api.closedMonth(month),
    clients: await api.listClientBalances(month),
    clientsOutstanding: await api.clientsOutstanding(),
    clientDayBooks: await Promise.all([NURSING_HOME, HOSPITAL].map(id => api.clientDayBook(id, days.from, days.to))),
    clientStatements: await api.clientStatements(NURSING_HOME),
    vendors: await api.vendors(),
    vendorTabs: await Promise.all([SUPPLIER, OUTLAB].map(id => api.vendorTab(id, days))),
  };
}

/** Returns a computer's own cash reports and the server's reports for the same days. Tests check that both are equal. */
export async function hereAndAtServer({ api, labComputerId }: Counter, days: DayRangeQuery) {
  const range = instants(days);
  const { from, to } = range;
  const here = {
    statement: await api.statementHere(from, to),
    labStatement: await api.statementLab(from, to),
    drawer: drawerLedgerRows(await api.drawerLedger(from, to)),
  };
  const ledger = await api.cashLedger({ ...range, labComputerId });
  const atServer = {
    statement: await api.collectionStatement({ ...range, labComputerId }),
    labStatement: await api.collectionStatement(range),
    // Only the server knows which records arrived after their month was closed, so `late` is left out of the comparison.
    drawer: drawerLedgerRows({ ...ledger, moves: ledger.moves.map(({ late: _, ...move }) => move) }),
  };
  return { here: withNames(here, await api.staff()), atServer };
}

/**
 * Replaces the ids of people in a computer's own records by their names. The records can then be compared with the server's
 * responses, which contain names.
 */
function withNames<Told>(told: Told, staff: { id: string; name: string }[]): Told {
  return JSON.parse(staff.reduce((text, { id, name }) => text.replaceAll(id, name), JSON.stringify(told)));
}
