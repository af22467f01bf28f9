// The made-up lab's clients and their accounts. Changes are stored, so that they show when the scene reloads its data.
import type { Client, ClientDayBook, ClientStatement, ClientsSetup, PatientInvoiceChannel } from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { BLOOD_COUNT, HAEMOGLOBIN, OLD_TEST, PACKAGE } from './made-up-catalog.ts';
import { idOf } from './made-up-lab.ts';

/**
 * Values in change are spread last, so they win over the defaults, the id included. The null
 * service charge is the default, and an amount has to be given in paise, such as 10_000 for 100
 * rupees.
 */
export const channel = (number: number, name: string, change: Partial<PatientInvoiceChannel> = {}): PatientInvoiceChannel => ({
  id: idOf(number),
  name,
  builtIn: false,
  hidden: false,
  serviceChargePaise: null,
  ...change,
});

/**
 * The default channel 602 is the visible hospital channel of CLIENTS. A setup that numbers its
 * channels differently must pass its own patientInvoiceChannelId, or the client points at a
 * channel that its setup doesn't have.
 */
export const client = (number: number, name: string, change: Partial<Client> = {}): Client => ({
  id: idOf(number),
  patientInvoiceChannelId: idOf(602),
  name,
  clientPays: true,
  percentOffBp: null,
  hidden: false,
  ...change,
});

/**
 * Each rate made here belongs to client 611. The item part copies the code, name and list price
 * out of the test, so it holds what the test says when this module loads.
 */
const rate = (test: typeof HAEMOGLOBIN, own: ClientsSetup['rates'][number]['rate']): ClientsSetup['rates'][number] => ({
  clientId: idOf(611),
  itemKind: 'test',
  itemId: test.id,
  rate: own,
  item: { shortCode: test.content.shortCode, name: test.content.name, listPricePaise: test.pricePaise },
});

/**
 * The entries cover the awkward cases as well as the plain ones. Client 614 is hidden and belongs
 * to the hidden channel 603, and client 615 points at channel 699, which isn't in the list. The
 * second rate keeps the id of its test but has no item, so a reader of rates must cope with null
 * there.
 */
export const CLIENTS: ClientsSetup = {
  revision: 1,
  patientInvoiceChannels: [
    channel(601, 'Walk-in', { builtIn: true }),
    channel(602, 'Hospitals'),
    channel(603, 'Camps', { hidden: true }),
  ],
  clients: [
    client(611, 'Vembanad Nursing Home', { percentOffBp: 1250, contactPerson: 'Sheela George', phone: '0484 555 0112' }),
    client(612, 'Kayal Mother and Child Clinic', { clientPays: false, percentOffBp: 1000 }),
    client(613, 'Thekkekuttukaranveettil Muhammed Abdurahiman Memorial Hospital and Research Centre'),
    client(614, 'Pampa Valley Hospital', { hidden: true, patientInvoiceChannelId: idOf(603) }),
    client(615, 'Thirumala Diagnostics', { patientInvoiceChannelId: idOf(699) }),
  ],
  paymentModes: [
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'neft', name: 'Bank transfer', hidden: false, atCounter: false },
    { code: 'cheque', name: 'Cheque', hidden: true },
  ],
  rates: [
    rate(BLOOD_COUNT, { kind: 'percent-off', basisPoints: 1250 }),
    { ...rate(OLD_TEST, { kind: 'percent-off', basisPoints: 2000 }), item: null },
  ],
};

/**
 * Balances in paise by client id. The amount for 611 must equal owedPaise in DAY_BOOK, 612 is
 * below zero, and 615 has no entry, so lookups fall back to 0.
 */
const OWED: Record<string, number> = { [idOf(611)]: 1_245_050, [idOf(612)]: -50_000, [idOf(613)]: 60_000, [idOf(614)]: 20_000 };

/**
 * The number is added to a fixed "00", so it should be a single digit to keep three digits at the
 * end. Ids start after 620: invoice 4 gets 624, while 11 would take 631, the id of the opening
 * balance.
 */
const invoice = (number: number, change = {}) => ({
  kind: 'patient-invoice' as const,
  patientInvoiceId: idOf(620 + number),
  number: `R1-051126-1432-00${number}`,
  date: '2026-11-05',
  patientName: 'Asha Pillai',
  items: ['Complete blood count', 'Haemoglobin'],
  totalPaise: 45_000,
  cancelled: false,
  late: false,
  ...change,
});

/**
 * Also the base of a second, voided entry in DAY_BOOK, which replaces the id, amount, note and
 * void fields and keeps the date.
 */
const opening = {
  kind: 'opening' as const,
  id: idOf(631),
  asOf: '2026-11-01',
  amountPaise: 900_000,
  note: 'Old books',
  voided: false,
  voidReason: null,
  late: false,
};

/**
 * The totals are written by hand and must agree with the lines: 355_050 brought forward + 900_000
 * opening + three invoices of 45_000 - 145_000 paid = 1_245_050. The voided opening balance and
 * the cancelled invoice don't count. The amount brought forward is also the closing amount of the
 * statement for October.
 */
export const DAY_BOOK: ClientDayBook = {
  clientId: idOf(611),
  name: 'Vembanad Nursing Home',
  owedPaise: 1_245_050,
  broughtForwardPaise: 355_050,
  lines: [
    opening,
    { ...opening, id: idOf(632), amountPaise: 75_000, note: null, voided: true, voidReason: 'Entered twice' },
    invoice(1),
    invoice(2, { patientName: 'Ravi Menon', cancelled: true }),
    invoice(3, { patientName: 'Lakshmi Iyer', items: ['Thyroid stimulating hormone'] }),
    invoice(4, { date: '2026-11-06', late: true }),
    { kind: 'payment', date: '2026-11-07', amountPaise: 145_000, modeCode: 'neft', note: 'Ref 44120', late: false },
  ],
};

/**
 * The default amounts add up: 200_000 + 0 + 255_050 - 45_000 - 55_000 = 355_050. Nothing is
 * recalculated after an override, so a caller who changes one amount must change closingPaise too.
 */
export const statement = (number: number, change: Partial<ClientStatement> = {}): ClientStatement => ({
  id: idOf(640 + number),
  number: `ST-2026-00${number}`,
  clientName: 'Vembanad Nursing Home',
  month: '2026-10',
  issuedAt: '2026-11-07T05:30:00.000Z',
  issuedBy: 'Meera Nair',
  reason: null,
  openingPaise: 200_000,
  changesToEarlierPaise: 0,
  billedPaise: 255_050,
  cancelledPaise: 45_000,
  paidPaise: 55_000,
  closingPaise: 355_050,
  inAdvancePaise: 0,
  lines: [
    {
      kind: 'patient-invoice',
      day: '2026-10-03',
      patientInvoiceId: idOf(651),
      number: 'R1-031026-0912-004',
      patientName: 'Asha Pillai',
      tests: ['Complete blood count', 'Haemoglobin'],
      amountPaise: 255_050,
    },
    {
      kind: 'cancellation',
      day: '2026-10-04',
      patientInvoiceId: idOf(651),
      number: 'R1-031026-0912-004',
      patientName: 'Asha Pillai',
      reason: 'Made twice',
      amountPaise: 45_000,
    },
    { kind: 'payment', day: '2026-10-20', modeCode: 'neft', note: null, amountPaise: 55_000 },
  ],
  ...change,
});

/**
 * Each call has its own held setup and list of statements, so changes made through one set of
 * answers don't show in another. The setup passed in is replaced by copies and not changed in
 * place, which keeps the shared CLIENTS as it is.
 */
export function clientsAnswers(setup: ClientsSetup = CLIENTS): Answers {
  let held = setup;
  const issued = [statement(1)];
  // Replaces whole top-level lists, so a patch must carry the complete new list and not just the
  // changed entry. The result is the full setup, which the saving answers hand back.
  const change = (patch: Partial<ClientsSetup>) => {
    held = { ...held, ...patch };
    return held;
  };
  // The 135_000 for client 611 in November is the sum of its three invoices of 45_000 that aren't
  // cancelled. For another client or month the billed amount is 0, but owedPaise doesn't depend on
  // the month.
  const balanceOf = ({ id, name }: Client, month = '2026-11') => ({
    clientId: id,
    name,
    billedThisMonthPaise: id === idOf(611) && month === '2026-11' ? 135_000 : 0,
    paidThisMonthPaise: 0,
    owedPaise: OWED[id] ?? 0,
  });
  return {
    // This has to be a function: a plain value would stay at the first setup after a change
    // replaces held.
    getClientsSetup: () => held,
    // The last client is left out, because it has no balance yet.
    listClientBalances: month => held.clients.slice(0, 4).map(one => balanceOf(one, month)),
    clientsOutstanding: [
      {
        clientId: idOf(611),
        name: 'Vembanad Nursing Home',
        buckets: { current: 990_000, '1-month': 155_050, '2-months': 0, '3-plus': 100_000 },
        inHandPaise: 0,
        oldestUnpaidMonth: '2026-06',
        lastClientPaymentOn: '2026-11-07',
      },
    ],
    // Lines come back only for client 611, with a start of exactly 1 November and an end in that
    // month. Another range gives an empty list but leaves the totals as they are.
    clientDayBook: (clientId, from, to) =>
      clientId === idOf(611)
        ? { ...DAY_BOOK, lines: from === '2026-11-01' && to?.startsWith('2026-11') ? DAY_BOOK.lines : [] }
        : { ...DAY_BOOK, clientId, owedPaise: OWED[clientId] ?? 0, lines: [] },
    // Hands out the same array that issueClientStatement adds to, so a new statement shows on the
    // next request.
    clientStatements: id => (id === idOf(611) ? issued : []),
    // An input without an id gets 690. If 690 is already held, for example from an earlier save,
    // that client is updated and no second one is added.
    saveClient(input) {
      const { id = idOf(690), name } = input;
      const before = held.clients.find(one => one.id === id);
      // The id comes last because an input may carry an id of undefined, which would otherwise
      // overwrite the one chosen above. Fields that the input leaves out keep their earlier or
      // default values.
      const saved: Client = { ...(before ?? client(690, name)), ...input, id };
      return change({ clients: before ? held.clients.map(one => (one.id === id ? saved : one)) : [...held.clients, saved] });
    },
    saveRate({ clientId, itemKind, itemId, rate: own }) {
      // Dropping the old rate first keeps one rate for each client and item. A changed rate
      // therefore moves to the end of the list.
      const others = held.rates.filter(one => one.clientId !== clientId || one.itemId !== itemId);
      // The item details may come from another client's rate for the same item. The fallback
      // applies when no rate has the item and also when the rate found has a null item.
      const item = held.rates.find(one => one.itemId === itemId)?.item ?? {
        shortCode: 'HB',
        name: 'Haemoglobin',
        listPricePaise: 45_000,
      };
      return change({ rates: [...others, { clientId, itemKind, itemId, rate: own, item }] });
    },
    removeRate: ({ clientId, itemId }) =>
      change({ rates: held.rates.filter(one => one.clientId !== clientId || one.itemId !== itemId) }),
    recordClientPayment: balanceOf(client(611, 'Vembanad Nursing Home')),
    recordClientOpeningBalance: balanceOf(client(611, 'Vembanad Nursing Home')),
    voidClientOpeningBalance: balanceOf(client(611, 'Vembanad Nursing Home')),
    // The list starts with one statement, so the first one issued here is ST-2026-002 with the id
    // 642. The month and reason are the caller's, while the amounts and lines stay at the
    // defaults.
    issueClientStatement(_client, month, reason) {
      const made = statement(issued.length + 1, { month, reason });
      issued.push(made);
      return made;
    },
    listCatalogTests: [HAEMOGLOBIN, BLOOD_COUNT, OLD_TEST],
    listPackages: [PACKAGE],
  };
}
