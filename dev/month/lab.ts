// Starts a server and the back ends of two computers that bill patients, for automated tests. The server and both back ends use
// the same simulated clock.
import type { EntryInput, PatientInvoiceDraft } from '@orvane/application';
import { calendarDate } from '@orvane/domain';
import { vi } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { startLabComputerBackEnd } from '../../src/main/ipc/test/back-end.ts';
import { demoId, demoSetup } from '../lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../lab-server/src/index.ts';
import { draftOf } from '../lab-server/test/draft.ts';

export type MonthLab = Awaited<ReturnType<typeof openLab>>;
export type Counter = Awaited<ReturnType<typeof openCounter>>;

export const rupees = (amount: number): number => Math.round(amount * 100);

const MINUTE = 60_000;
/** Moves the simulated clock forward. Otherwise all events of a day would have the same time, unlike in a real lab. */
const pass = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);

/** Sets the clock to eight in the morning in the lab's time zone. */
export const morningOf = (day: string) => vi.setSystemTime(`${day}T08:00:00+05:30`);

export async function openLab(day: string) {
  vi.useFakeTimers({ toFake: ['Date'] });
  morningOf(day);
  const server = await startLabServer({ file: null, setup: demoSetup });
  const frontDesk = await openCounter(server, 'A', 'meera');
  const office = await openCounter(server, 'B', 'anjali');
  const counters = [frontDesk, office];
  return {
    server,
    frontDesk,
    office,
    counters,
    /** Syncs both computers. The front desk syncs a second time, to receive what the office has sent in between. */
    async sync() {
      for (const { api } of [frontDesk, office, frontDesk]) await api.syncNow();
    },
    async close() {
      for (const counter of counters) await counter.close();
      await server.close();
      vi.useRealTimers();
    },
  };
}

type Paid = Partial<Record<'cash' | 'upi' | 'card', number>>;

async function openCounter(server: LabServer, invoiceCode: string, username: string) {
  const { api, core, activate, login, close } = startLabComputerBackEnd(server);
  await activate(invoiceCode);
  await login(username);
  const labComputerId = core.identity()?.labComputerId ?? '';
  let patients = 0;

  const drawer = {
    /** The cash that is really in the drawer: all money put in, minus all money taken out. */
    cashPaise: 0,
    move(modeCode: string, amountPaise: number) {
      if (modeCode === 'cash') drawer.cashPaise += amountPaise;
    },
  };

  async function enter(entry: EntryInput): Promise<string> {
    pass(2);
    const { id } = await api.recordEntry(entry);
    drawer.move(entry.modeCode, broughtIn(entry));
    return id;
  }

  return {
    api,
    labComputerId,
    drawer,
    login,
    close,
    /** Stops the automatic syncing of this computer. After that, it syncs only when a test calls `sync` or `syncNow`. */
    loseConnection: () => core.sync.stop(),

    /** Bills a new patient for some tests, with payments in rupees. Returns the invoice's id. */
    async bill(shortCodes: string[], paid: Paid = {}, fields: Partial<PatientInvoiceDraft> = {}): Promise<string> {
      pass(4);
      patients += 1;
      const { patientId } = await api.registerPatient(aPatient({ name: `Patient ${invoiceCode}${patients}` }));
      const patientPayments = Object.entries(paid).map(([modeCode, amount]) => ({ modeCode, amountPaise: rupees(amount) }));
      const draft = draftOf(patientId, shortCodes, { patientPayments, ...fields });
      const { patientInvoiceId } = await api.placePatientInvoice(draft);
      for (const { modeCode, amountPaise } of patientPayments) drawer.move(modeCode, amountPaise);
      return patientInvoiceId;
    },

    async take(patientInvoiceId: string, modeCode: string, amount: number) {
      pass(2);
      await api.takePatientPayment(patientInvoiceId, modeCode, rupees(amount));
      drawer.move(modeCode, rupees(amount));
    },

    async giveBack(patientInvoiceId: string, modeCode: string, amount: number, reason: string) {
      pass(2);
      await api.givePatientRefund(patientInvoiceId, modeCode, rupees(amount), reason);
      drawer.move(modeCode, -rupees(amount));
    },

    enter,

    async enterWronglyAndCorrect(wrong: EntryInput, right: EntryInput) {
      const id = await enter(wrong);
      pass(2);
      await api.correctEntry(id, 'Mistyped', right);
      drawer.move(wrong.modeCode, -broughtIn(wrong));
      drawer.move(right.modeCode, broughtIn(right));
    },

    async takeOut(amount: number) {
      pass(2);
      await api.removeCash(rupees(amount), 'To the bank');
      drawer.cashPaise -= rupees(amount);
    },

    /** Counts the cash in the drawer, and returns the difference from the expected amount. */
    async count(reason: string | null = null): Promise<number> {
      pass(5);
      return (await api.countCash({ countedPaise: drawer.cashPaise, reason, checkedById: null })).differencePaise;
    },
  };
}

/**
 * Returns an expense or income of the office. If `modeCode` is "cash", the money comes from or goes into the cash drawer at the
 * computer where the entry is made.
 */
export const entryOf = (
  kind: EntryInput['kind'],
  category: string,
  modeCode: string,
  amount: number,
  fields: Partial<EntryInput> = {},
): EntryInput => ({
  kind,
  labBusinessDay: today(),
  categoryId: demoId(kind, category),
  payee: 'As on the voucher',
  amountPaise: rupees(amount),
  modeCode,
  drawer: modeCode === 'cash',
  note: null,
  vendorId: null,
  ...fields,
});

const broughtIn = ({ kind, amountPaise }: EntryInput): number => (kind === 'income' ? amountPaise : -amountPaise);

export const today = (): string => calendarDate(new Date(), 'Asia/Kolkata');
