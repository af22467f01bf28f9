// Fake server responses of a busy lab, for measuring the screens "Day book" and "Clients".
import { setTimeout as wait } from 'node:timers/promises';
import type { ClientBalance, ClientDayBook, ClientsSetup, DayBookReport } from '@orvane/contracts';
import { DAY_MS } from '@orvane/domain';
import { TODAY } from './index.ts';
import { CHANNEL, id, invoicingSetup } from './setup.ts';
import { patientOf } from './work.ts';

/**
 * Both the setup and the balances are built from this list, so the same client has the same id and
 * name in both answers.
 */
const CLIENTS = Array.from({ length: 30 }, (_, n) => ({ clientId: id(9, n), name: `Hospital ${n}` }));

const setup: ClientsSetup = {
  ...invoicingSetup,
  clients: CLIENTS.map(({ clientId, name }) => ({
    ...{ id: clientId, name, patientInvoiceChannelId: CHANNEL },
    ...{ clientPays: true, percentOffBp: null, hidden: false },
  })),
  rates: [],
};

/**
 * The three amounts agree with each other: 9,000,000 billed less 4,000,000 paid leaves 5,000,000
 * owed, which is also the `owedPaise` of the client's day book below.
 */
const balances: ClientBalance[] = CLIENTS.map(client => ({
  ...client,
  ...{ billedThisMonthPaise: 9_000_000, paidThisMonthPaise: 4_000_000, owedPaise: 5_000_000 },
}));

/**
 * Only the id depends on the argument. The 300 lines of 30,000 paise add up to 9,000,000, the same
 * as `billedThisMonthPaise` in the balances.
 */
const clientDayBook = (clientId: string): ClientDayBook => ({
  ...{ clientId, name: 'Hospital', owedPaise: 5_000_000, broughtForwardPaise: 0 },
  lines: Array.from({ length: 300 }, (_, n) => ({
    ...{ kind: 'patient-invoice', patientInvoiceId: id(10, n), number: `R1-150526-1200-${String(n).padStart(3, '0')}` },
    ...{ date: TODAY, patientName: patientOf(n).name, items: ['Test 1', 'Test 2'] },
    ...{ totalPaise: 30_000, cancelled: false, late: false },
  })),
});

/**
 * Both ends of the range count, hence the `1 +`: from the 1st to the 3rd gives three days. A day
 * has one sale of 900,000 and eleven expenses of 20,000, so 220,000 goes out and 680,000 remains.
 * The totals below are these sums for one day, however long the range is.
 */
const dayBook = ({ from, to }: { from: string; to: string }): DayBookReport => ({
  days: Array.from({ length: 1 + (Date.parse(to) - Date.parse(from)) / DAY_MS }, (_, at) => ({
    day: new Date(Date.parse(from) + at * DAY_MS).toISOString().slice(0, 10),
    lines: Array.from({ length: 12 }, (_, n) => ({
      ...{ kind: n === 0 ? 'sale' : 'expense', plusPaise: n === 0 ? 900_000 : 0, minusPaise: n === 0 ? 0 : 20_000 },
      ...{ late: null, notInResultPaise: 0, details: `Entry ${n}`, refs: [id(11, at * 12 + n)], balancePaise: 500_000 },
    })),
  })),
  ...{
    plusPaise: 900_000,
    minusPaise: 220_000,
    netPaise: 680_000,
    byCategory: [],
    voided: [],
    countedElsewhere: [],
    asOfSeq: '1',
  },
  sales: { patientPaysPaise: 600_000, clientPaysPaise: 300_000, taxPaise: 0 },
  apart: {
    ...{ patientUnpaidPaise: 0, clientsOwedPaise: 0, vendorsOwedPaise: 0 },
    ...{ collectedOfSalesPaise: 0, paidToVendorsPaise: 0, vendorsUnbilledPaise: 0 },
  },
});

/** The simulated time from a request to its response over a good connection, in ms. */
const LINE_MS = 20;
/**
 * Drops the token that comes first in a call and passes on the other arguments. The answer is
 * computed before the wait starts, so the time to build a large one comes on top of `LINE_MS`.
 */
const answers =
  <Args extends unknown[], Answer>(answer: (...args: Args) => Answer) =>
  (_token: string, ...args: Args): Promise<Answer> =>
    wait(LINE_MS, answer(...args));

export const accounts = {
  getClientsSetup: answers(() => setup),
  listClientBalances: answers(() => balances),
  clientDayBook: answers(clientDayBook),
  clientStatements: answers(() => []),
  dayBook: answers(dayBook),
  months: answers(() => []),
};
