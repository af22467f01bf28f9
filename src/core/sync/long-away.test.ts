// Tests computers that were switched off or offline for days or months, with the real database and the lab server.
import { NOTED_SNAPSHOTS, TransportError } from '@orvane/application';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEMO_PASSWORD, demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import { openDesk } from '../../../dev/lab-server/test/administrator.ts';
import { draftOf } from '../../../dev/lab-server/test/draft.ts';
import { aPatient } from '../../../packages/application/test/a-patient.ts';
import { openTestStore } from '../db/testing.ts';
import { SqliteSyncStore } from '../repositories/sync-store.ts';
import { type Fetch, fetchWithLimits } from './http.ts';
import { composeComputer, enrol } from './test/enrol.ts';

const DAY_MS = 86_400_000;

/**
 * Cleanups for `afterEach`, which runs them in reverse, so the stores close before the server.
 * `splice(0)` empties the list for the next test.
 */
const closing: (() => unknown)[] = [];
let server: LabServer;
/** Returns a response in place of the server's, or undefined for the server's own response. */
let intercept: (path: string) => Response | undefined;
const passDays = (days: number) => {
  vi.setSystemTime(Date.now() + days * DAY_MS);
};

beforeEach(async () => {
  // Just `Date` is faked. Timers and `performance` stay real, so requests work normally, and a
  // jump of months doesn't set off a request's timeout.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-06-01T10:00:00+05:30') });
  server = await startLabServer({ file: null, setup: demoSetup });
  intercept = () => undefined;
  closing.push(() => server.close());
});
afterEach(async () => {
  for (const close of closing.splice(0).reverse()) await close();
  vi.useRealTimers();
});

/**
 * An intercepted request reaches neither the server nor `fetchWithLimits`. So a web page made by
 * `intercept` isn't refused by the check there, but goes on to the caller.
 */
const fetch: Fetch = async (url, init) => intercept(url.pathname) ?? fetchWithLimits(url, init);
/**
 * This and `webPage` build a new response for each request, because a body can be read only once.
 */
const serverError = () => Response.json({ code: 'SERVER_ERROR' }, { status: 500 });
const webPage = (status: number) => () => new Response('<html>', { status, headers: { 'content-type': 'text/html' } });

type Computer = Awaited<ReturnType<typeof join>>;

/** Adds a front-desk computer to the lab. Its first sync is complete. */
async function join(invoiceCode: string | null) {
  const identity = await enrol(server, 'Counter', invoiceCode);
  const store = openTestStore();
  closing.push(() => store.close());
  // `restart` builds the core anew on the same store and identity, as if the application had been
  // started again with its existing database.
  const start = () => composeComputer(store, identity, server.url, { fetch });
  const core = start();
  await core.sync.runOnce();
  return { ...core, id: identity.labComputerId, db: store.db, restart: start };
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

const changePrice = async (pricePaise: number) =>
  (await (await openDesk(server)).as('anjali')).applyPrices({ rows: [{ shortCode: 'CBC', pricePaise }] });

async function moveCode(code: string, from: Computer, to: Computer): Promise<void> {
  // The code is freed first, so the server never has it on both computers. They learn of the move
  // at their next sync.
  const anjali = await (await openDesk(server)).as('anjali');
  await anjali.setInvoiceCode(from.id, null);
  await anjali.setInvoiceCode(to.id, code);
}

test('after seven months, nobody can work before this computer has today’s prices, debts and code, and has sent its work', async () => {
  const [away, other] = [await join('R1'), await join('R2')];
  const patientId = await register(away, other);
  const { patientInvoiceId, balanceDuePaise } = await bill(away, patientId);
  for (const { sync } of [away, other]) await sync.runOnce();
  // This invoice isn't synced before the absence. It alone makes up the two pending entries below,
  // and it must reach the server although its code has moved by then.
  const unsent = await bill(away, patientId);

  passDays(215);
  // The other computer pays the full balance. The same payment is refused on this computer later
  // only if its sync has brought in that nothing is owed any more.
  const payment = { patientInvoiceId, modeCode: 'cash', amountPaise: balanceDuePaise };
  await other.invoicing.takePatientPayment(await meera(other), payment);
  await moveCode('R1', away, other);
  await changePrice(76_000);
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

// Seven days are still within the limit, eight aren't. A clock that was set back puts the last
// sync in the future, which counts as overdue too.
test.each([
  ['three days after the last one', 3, false],
  ['seven days after the last one, the lab’s offline days', 7, false],
  ['eight days after the last one', 8, true],
  ['with a clock set back to the day before the last one', -1, true],
])('if nobody has logged in since, whether the next sync is overdue %s', async (_, days, isOverdue) => {
  const { sync } = await join('R1');
  passDays(days);
  expect((await sync.status()).firstSync !== null).toBe(isOverdue);
});

const logIn = ({ session }: Computer, name = 'suresh') => session.login(name, DEMO_PASSWORD);

/** Lets the days pass, while people try to log in on each of them. Returns the days on which nobody could. */
async function findClosedDays(computer: Computer, days: number): Promise<number[]> {
  const { sync } = computer;
  const closed: number[] = [];
  for (let day = 1; day <= days; day++) {
    passDays(1);
    await sync.runOnce();
    expect(await sync.status()).toMatchObject({ lastError: expect.any(String), syncedRecently: false });
    const isRefused = await logIn(computer).then(
      () => false,
      () => true,
    );
    // A day is closed if the login is refused, and also if it succeeds but the computer must still
    // wait for a sync.
    if (isRefused || (await sync.isOverdue())) closed.push(day);
  }
  return closed;
}

// In these cases the server is still heard from: other requests of the sync get through, or the
// error is the server's own JSON. Twenty such days close nothing, but eight days without any use
// do.
test.each<[string, () => void]>([
  ['fails to send the records', () => (intercept = path => (path === '/sync/pull' ? serverError() : undefined))],
  ['is too slow to send the records', () => (intercept = path => (path === '/sync/pull' ? webPage(504)() : undefined))],
  ['fails in all requests of a sync', () => (intercept = path => (path.startsWith('/sync/') ? serverError() : undefined))],
])(
  'while the server %s, people can work on every day, but not after eight days in which the computer was off',
  async (_, beginFault) => {
    const computer = await join('R1');
    beginFault();
    expect(await findClosedDays(computer, 20)).toEqual([]);

    passDays(8);
    const restarted = { ...computer, ...computer.restart() };
    expect(await restarted.sync.isOverdue()).toBe(true);
    // A login doesn't replace the sync that is overdue.
    await logIn(restarted);
    // The fault is still active, so this sync has contact with the server but stays overdue. The
    // next one, without the fault, ends that.
    await restarted.sync.runOnce();
    expect(await restarted.sync.status()).toMatchObject({ firstSync: { isReturning: true }, online: true });

    intercept = () => undefined;
    await restarted.sync.runOnce();
    expect(await restarted.sync.status()).toMatchObject({ firstSync: null, lastError: null });
  },
);

test.each<[string, (computer: Computer) => void]>([
  ['the server asks for an update', () => server.lab.set('minAppVersion', '9.0.0')],
  ['the login page of a guest network responds', () => (intercept = webPage(200))],
  ['a proxy responds', () => (intercept = webPage(502))],
  [
    'this computer is blocked',
    ({ id }) => {
      const computers = server.lab.setup.computers.map(one => (one.id === id ? { ...one, blockedAt: server.lab.now() } : one));
      server.lab.set('computers', computers);
    },
  ],
  ['the server is gone', () => server.stop()],
])('if %s, nobody can log in after the lab’s offline days', async (_, cutOff) => {
  const computer = await join('R1');
  await logIn(computer);
  await cutOff(computer);
  // The sync in `join` is on day 0. Days 1 to 7 are within the offline days, so people can log in,
  // but these logins don't extend the time, and day 8 is closed.
  expect(await findClosedDays(computer, 10)).toEqual([8, 9, 10]);
});

test.each([
  ['can log in after an update of the application if it had contact with the server', 6, false],
  ['must still wait for a sync after the update if it had none for eight days', 8, true],
])('after weeks of failed syncs, people on a computer %s', async (_, daysSinceContact, isOverdue) => {
  const { sync, db } = await join('R1');
  // After 20 days, the last complete sync is too old in both cases, so the contact stored below
  // decides: 6 days ago is within the seven days, 8 isn't.
  passDays(20);
  // Stored by earlier versions, which didn't store the last login.
  const note = db.prepare("INSERT INTO local_state (key, value) VALUES ('last_contact_at', ?)");
  note.run(new Date(Date.now() - daysSinceContact * DAY_MS).toISOString());
  expect(await sync.isOverdue()).toBe(isOverdue);
});

test('while a change can’t be sent and the server responds, this computer still gets the lab’s new prices within the offline days', async () => {
  const computer = await join('R1');
  const patientId = await register(computer);
  await bill(computer, patientId);
  intercept = path => (path === '/sync/push' ? serverError() : undefined);
  await changePrice(76_000);
  // Nine days are more than the seven offline days, and `findClosedDays` checks that each sync
  // reports an error. Still no day is closed, because just the push fails.
  expect(await findClosedDays(computer, 9)).toEqual([]);
  expect(await computer.invoicing.quote(await meera(computer), draftOf(patientId, ['CBC']))).toMatchObject({
    totals: { totalPaise: 76_000 },
  });
});

/** Makes the next syncs fetch the whole setup, as if all parts of it had changed on the server. */
function markSetupAsChanged({ db }: Computer): void {
  const change = db.prepare("INSERT OR REPLACE INTO local_state (key, value) VALUES ('snapshot_revised:' || ?, 'newer')");
  for (const name of NOTED_SNAPSHOTS) change.run(name);
}

// The lists hold the states of the five steps. The prices are the third and the invoice code is
// the fourth, and a failure there doesn't keep the later steps from running. `undefined` means
// that `firstSync` is null, so nobody has to wait.
test.each([
  ['the prices', 'can’t', '/sync/catalog', ['done', 'done', 'failed', 'done', 'done']],
  ['the invoice code', 'can’t', '/sync/invoicing', ['done', 'done', 'done', 'failed', 'done']],
  ['the staff list', 'can', '/sync/directory', undefined],
  ['the report setup', 'can', '/sync/report-setup', undefined],
])('if %s can’t be updated after an absence, people %s log in', async (_data, _can, route, expected) => {
  const computer = await join('R1');
  const { sync } = computer;
  const states = async () => (await sync.status()).firstSync?.steps.map(({ state }) => state);
  // The fault shows only if the sync requests the intercepted route, so the setup has to look
  // changed before the absence ends.
  markSetupAsChanged(computer);
  passDays(8);
  intercept = path => (path === route ? serverError() : undefined);
  await sync.runOnce();
  expect(await states()).toEqual(expected);
  intercept = () => undefined;
  await sync.runOnce();
  expect(await states()).toBeUndefined();

  // In the daily syncs, the same failure keeps nobody from logging in.
  intercept = path => (path === route ? serverError() : undefined);
  passDays(6);
  // Twelve days pass in all, more than the seven allowed. So nobody has to wait at the end only
  // because this sync counted.
  await sync.runOnce();
  passDays(6);
  expect(await states()).toBeUndefined();
});

test('after eight days of failed syncs, finished invoices are marked before a list would have to check them all at once', async () => {
  const computer = await join('R1');
  intercept = path => (path === '/sync/pull' ? serverError() : undefined);
  await findClosedDays(computer, 8);
  intercept = () => undefined;
  // The spy is on the prototype, because the test doesn't hold the store that the sync uses. It
  // starts after the failed syncs, so it counts just the next one.
  const markClosedInvoices = vi.spyOn(SqliteSyncStore.prototype, 'markClosedInvoices');
  closing.push(() => markClosedInvoices.mockRestore());
  await computer.sync.runOnce();
  expect(markClosedInvoices).toHaveBeenCalledOnce();
});

test('a computer that sleeps for months in the middle of a sync must repeat it', async () => {
  const { transport, sync } = await join('R1');
  const fetchDirectory = transport.fetchDirectory.bind(transport);
  const states = async () => (await sync.status()).firstSync?.steps.map(({ state }) => state);
  transport.fetchDirectory = () => {
    // The clock jumps while the request is under way. What this sync fetched is then 100 days old,
    // so all five steps are waiting again.
    passDays(100);
    return fetchDirectory();
  };
  await sync.runOnce();
  expect(await states()).toEqual(Array(5).fill('waiting'));
  // After it has woken up, it first can't reach the server.
  transport.pull = () => Promise.reject(new TransportError('OFFLINE'));
  await sync.runOnce();
  // An unreachable server ends the sync at the first step, and the others stay waiting. After a
  // server error in a single step, the later ones still run.
  expect(await states()).toEqual(['failed', 'waiting', 'waiting', 'waiting', 'waiting']);
});

test('people can work again after an overdue sync, even if the server can’t take one of the computer’s changes', async () => {
  const computer = await join('R1');
  const patientId = await register(computer);
  await bill(computer, patientId);
  // Just the push fails, so this computer still gets the lab's data. That ends the overdue state,
  // while `pending` and `syncedRecently` show that its own work isn't sent.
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
  markSetupAsChanged(computer);
  // The two faults have different codes, so the status shows which one is reported: that of the
  // push. Here a step fails as well, so `firstSync` isn't null as in the test before.
  transport.push = () => Promise.reject(new TransportError('INVALID_RESPONSE'));
  transport.fetchCatalog = () => Promise.reject(new TransportError('SERVER_ERROR'));
  passDays(8);
  await sync.runOnce();
  expect(await sync.status()).toMatchObject({
    firstSync: { isReturning: true },
    lastError: 'INVALID_RESPONSE',
    syncedRecently: false,
  });
});

test('numbers don’t repeat after an invoice code has moved, even while its earlier computer doesn’t know yet', async () => {
  const [earlier, later] = [await join('R1'), await join('R2')];
  const patientId = await register(earlier, later);
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([1, 1]);
  await moveCode('R1', earlier, later);
  await later.sync.runOnce();
  // `earlier` hasn't synced since the move and goes on with 2. `later` takes over the code 500
  // higher, at 501 instead of 1, so the numbers that `earlier` still gives out don't collide with
  // its own.
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([2, 501]);

  // `later` now knows that `earlier` has used the code, and gives it up again.
  await earlier.sync.runOnce();
  await later.sync.runOnce();
  await moveCode('R1', later, earlier);
  await earlier.sync.runOnce();
  // Moving the code back skips ahead again: from 501 to 1001 for `earlier`. `later` doesn't know
  // of the move yet and continues with 502.
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([1001, 502]);

  // Three days later, `later` has received the invoices of `earlier`, but not yet the new setup.
  passDays(3);
  expect(await billNumber(earlier, patientId)).toBe(1001);
  await earlier.sync.runOnce();
  later.transport.fetchInvoicingSetup = () => Promise.reject(new TransportError('SERVER_ERROR'));
  await later.sync.runOnce();
  // `later` still uses the code, but it has received the invoice 1001. So it goes on at 1501, out
  // of the way of 1002.
  expect([await billNumber(earlier, patientId), await billNumber(later, patientId)]).toEqual([1002, 1501]);

  passDays(5);
  // Eight days have passed since the last move, more than the seven offline days. The raised start
  // has ended, and the count begins at 1.
  expect(await billNumber(earlier, patientId)).toBe(1);
});

test('the first code of a new front-desk computer starts at 1', async () => {
  const computer = await join(null);
  const patientId = await register(computer);
  await (await (await openDesk(server)).as('anjali')).setInvoiceCode(computer.id, 'R3');
  await computer.sync.runOnce();
  // This code isn't taken over from another computer, so its numbers don't skip ahead to 501.
  expect(await billNumber(computer, patientId)).toBe(1);
});
