// Tests computers that were switched off or offline for days or months, with the real database and the lab server.
import { TransportError } from '@orvane/application';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import { openDesk } from '../../../dev/lab-server/test/administrator.ts';
import { draftOf } from '../../../dev/lab-server/test/draft.ts';
import { aPatient } from '../../../packages/application/test/a-patient.ts';
import { openTestStore } from '../db/testing.ts';
import { composeComputer, enrol } from './test/enrol.ts';

const DAY_MS = 86_400_000;

const closing: (() => unknown)[] = [];
let server: LabServer;
let time: number;
const clock = { now: () => new Date(time) };
const passDays = (days: number) => {
  time += days * DAY_MS;
};

beforeEach(async () => {
  time = Date.parse('2026-06-01T10:00:00+05:30');
  server = await startLabServer({ file: null, setup: demoSetup, clock: clock.now });
  closing.push(() => server.close());
});
afterEach(async () => {
  for (const close of closing.splice(0).reverse()) await close();
});

type Computer = Awaited<ReturnType<typeof join>>;

/** Adds a front-desk computer to the lab. Its first sync is complete. */
async function join(invoiceCode: string | null) {
  const identity = await enrol(server, 'Counter', invoiceCode);
  const store = openTestStore();
  closing.push(() => store.close());
  const start = () => composeComputer(store, identity, server.url, { clock });
  const core = start();
  await core.sync.runOnce();
  return { ...core, id: identity.labComputerId, restart: start };
}

const meera = (computer: Computer) => computer.as(demoId('staff', 'meera'));
const bill = async (computer: Computer, patientId: string) =>
  computer.invoicing.place(await meera(computer), draftOf(patientId, ['CBC']));
/** The sequence number of a new invoice. */
const billNumber = async (computer: Computer, patientId: string) =>
  Number((await bill(computer, patientId)).number.split('-').at(-1));

/** Registers a patient, whom all given computers then know. */
async function register(...computers: [Computer, ...Computer[]]): Promise<string> {
  const [first] = computers;
  const { patientId } = await first.registerPatient.execute(await meera(first), aPatient({ name: 'Asha' }));
  for (const { sync } of computers) await sync.runOnce();
  return patientId;
}

async function moveCode(code: string, from: Computer, to: Computer): Promise<void> {
  const anjali = await (await openDesk(server)).as('anjali');
  await anjali.setInvoiceCode(from.id, null);
  await anjali.setInvoiceCode(to.id, code);
}

test('after seven months, nobody can work before this computer has today’s prices, debts and code, and has sent its work', async () => {
  const [away, other] = [await join('R1'), await join('R2')];
  const patientId = await register(away, other);
  const { patientInvoiceId, balanceDuePaise } = await bill(away, patientId);
  for (const { sync } of [away, other]) await sync.runOnce();
  const unsent = await bill(away, patientId);

  passDays(215);
  const payment = { patientInvoiceId, modeCode: 'cash', amountPaise: balanceDuePaise };
  await other.invoicing.takePatientPayment(await meera(other), payment);
  await moveCode('R1', away, other);
  await (await (await openDesk(server)).as('anjali')).applyPrices({ rows: [{ shortCode: 'CBC', pricePaise: 76_000 }] });
  await other.sync.runOnce();

  const { sync, invoicing } = away.restart();
  const waiting = { state: 'waiting' };
  expect(await sync.status()).toMatchObject({
    firstSync: { isReturning: true, steps: [waiting, waiting, waiting, waiting, waiting] },
    pending: 2,
    syncedRecently: false,
  });
  await sync.runOnce();
  expect(await sync.status()).toMatchObject({ firstSync: null, pending: 0, syncedRecently: true });
  const ctx = await meera(away);
  expect(await invoicing.quote(ctx, draftOf(patientId, ['CBC']))).toMatchObject({ totals: { totalPaise: 76_000 } });
  await expect(invoicing.takePatientPayment(ctx, payment)).rejects.toMatchObject({ code: 'PATIENT_PAYMENT_EXCEEDS_BALANCE' });
  await expect(bill(away, patientId)).rejects.toMatchObject({ code: 'NO_INVOICE_CODE' });
  expect(server.lab.log.entries.map(({ aggregateId }) => aggregateId)).toContain(unsent.patientInvoiceId);
});

test.each([
  ['three days after the last one', 3, 0, false],
  ['seven days after the last one, the lab’s offline days', 7, 0, false],
  ['eight days after the last one', 8, 0, true],
  ['with a clock set back to the day before the last one', -1, 0, true],
  ['if the clock was a year ahead at the last one, and is right again', 3, 365, false],
  ['if the clock was a year behind at the last one, and is right again', 3, -365, false],
  ['if the clock was a year ahead at the last one, and still is', 368, 365, false],
])('whether the next sync is overdue %s', async (_, days, aheadAtSync, isOverdue) => {
  const { sync, syncStore } = await join('R1');
  const at = (ms: number) => new Date(ms).toISOString();
  await syncStore.setLastSyncedAt(at(time + aheadAtSync * DAY_MS), at(time));
  passDays(days);
  expect((await sync.status()).firstSync !== null).toBe(isOverdue);
});

test('if a step of an overdue sync fails, it must be repeated, but a later failure blocks nobody', async () => {
  const computer = await join('R1');
  const { transport, sync } = computer;
  const fetchDirectory = transport.fetchDirectory.bind(transport);
  const states = async () => (await sync.status()).firstSync?.steps.map(({ state }) => state);
  const fail = async () => {
    throw new TransportError('SERVER_ERROR');
  };
  passDays(8);
  transport.fetchDirectory = fail;
  await sync.runOnce();
  expect(await states()).toEqual(['done', 'failed', 'done', 'done', 'done']);
  transport.fetchDirectory = fetchDirectory;
  await sync.runOnce();
  expect(await states()).toBeUndefined();

  transport.fetchDirectory = fail;
  passDays(6);
  await sync.runOnce();
  passDays(6);
  expect(await states()).toBeUndefined();

  // The computer sleeps for months in the middle of a sync. When it wakes up, it first can't reach the server.
  transport.fetchDirectory = () => {
    passDays(100);
    return fetchDirectory();
  };
  await sync.runOnce();
  expect(await states()).toEqual(Array(5).fill('waiting'));
  transport.pull = () => Promise.reject(new TransportError('OFFLINE'));
  await sync.runOnce();
  expect(await states()).toEqual(['failed', 'waiting', 'waiting', 'waiting', 'waiting']);
});

test('people can work again after an overdue sync, even if the server can’t take one of the computer’s changes', async () => {
  const computer = await join('R1');
  const patientId = await register(computer);
  await bill(computer, patientId);
  computer.transport.push = () => Promise.reject(new TransportError('SERVER_ERROR'));
  passDays(8);
  await computer.sync.runOnce();
  expect(await computer.sync.status()).toMatchObject({
    firstSync: null,
    pending: 2,
    lastError: 'SERVER_ERROR',
    syncedRecently: false,
  });
});

test('an overdue sync in which a change can’t be sent and a step fails doesn’t count as successful', async () => {
  const computer = await join('R1');
  await bill(computer, await register(computer));
  const { transport, sync } = computer;
  transport.push = () => Promise.reject(new TransportError('INVALID_RESPONSE'));
  transport.fetchDirectory = () => Promise.reject(new TransportError('SERVER_ERROR'));
  passDays(8);
  await sync.runOnce();
  expect(await sync.status()).toMatchObject({ firstSync: {}, lastError: 'INVALID_RESPONSE', syncedRecently: false });
});

test('numbers don’t repeat after an invoice code has moved, even while its earlier computer doesn’t know yet', async () => {
  const [earlier, later] = [await join('R1'), await join('R2')];
  const patientId = await register(earlier, later);
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([1, 1]);
  await moveCode('R1', earlier, later);
  await later.sync.runOnce();
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([2, 501]);

  // `later` now knows that `earlier` has used the code, and gives it up again.
  await earlier.sync.runOnce();
  await later.sync.runOnce();
  await moveCode('R1', later, earlier);
  await earlier.sync.runOnce();
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([1001, 502]);

  // Three days later, `later` has received the invoices of `earlier`, but not yet the new setup.
  passDays(3);
  expect(await billNumber(earlier, patientId)).toBe(1001);
  await earlier.sync.runOnce();
  later.transport.fetchInvoicingSetup = () => Promise.reject(new TransportError('SERVER_ERROR'));
  await later.sync.runOnce();
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([1002, 1501]);

  passDays(5);
  expect(await billNumber(earlier, patientId)).toBe(1);
});

test('the first code of a new front-desk computer starts at 1', async () => {
  const computer = await join(null);
  const patientId = await register(computer);
  await (await (await openDesk(server)).as('anjali')).setInvoiceCode(computer.id, 'R3');
  await computer.sync.runOnce();
  expect(await billNumber(computer, patientId)).toBe(1);
});
