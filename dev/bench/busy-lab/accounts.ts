// What the lab's server tells of the busy lab's clients: thirty of them, each with a month of 300 invoices.
import { setTimeout as wait } from 'node:timers/promises';
import type { ClientBalance, ClientDayBook, ClientsSetup } from '@orvane/contracts';
import { TODAY } from './index.ts';
import { CHANNEL, id, invoicingSetup } from './setup.ts';
import { patientOf } from './work.ts';

const CLIENTS = Array.from({ length: 30 }, (_, n) => ({ clientId: id(9, n), name: `Hospital ${n}` }));

const setup: ClientsSetup = {
  ...invoicingSetup,
  clients: CLIENTS.map(({ clientId, name }) => ({
    ...{ id: clientId, name, patientInvoiceChannelId: CHANNEL },
    ...{ clientPays: true, percentOffBp: null, hidden: false },
  })),
  rates: [],
};

const balances: ClientBalance[] = CLIENTS.map(client => ({
  ...client,
  ...{ billedThisMonthPaise: 9_000_000, paidThisMonthPaise: 4_000_000, owedPaise: 5_000_000 },
}));

const dayBook = (clientId: string): ClientDayBook => ({
  ...{ clientId, name: 'Hospital', owedPaise: 5_000_000, broughtForwardPaise: 0 },
  lines: Array.from({ length: 300 }, (_, n) => ({
    ...{ kind: 'patient-invoice', patientInvoiceId: id(10, n), number: `R1-150526-1200-${String(n).padStart(3, '0')}` },
    ...{ date: TODAY, patientName: patientOf(n).name, items: ['Test 1', 'Test 2'] },
    ...{ totalPaise: 30_000, cancelled: false, late: false },
  })),
});

/** There and back over a good line. */
const LINE_MS = 20;
const answers =
  <Args extends unknown[], Answer>(answer: (...args: Args) => Answer) =>
  (...args: Args): Promise<Answer> =>
    wait(LINE_MS, answer(...args));

export const accounts = {
  getClientsSetup: answers(() => setup),
  listClientBalances: answers(() => balances),
  clientDayBook: answers(dayBook),
  clientStatements: answers(() => []),
};
