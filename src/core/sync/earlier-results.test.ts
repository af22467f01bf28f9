/*
 * Checks when a computer fetches the earlier results of patients whose old visits it didn't
 * receive. Each test starts a lab server with demo data and joins several computers to it. One
 * computer registers and bills patients and syncs, then another syncs and must ask for the right
 * patients. Requests are observed either through a wrapped `fetch` or by replacing one method of
 * the sync transport. Expectations are often polled, because a fetch may still be running when
 * `runOnce` returns.
 */
import { type PlacedPatientInvoice, SyncClient, type SyncTransport, TransportError } from '@orvane/application';
import { DAY_MS } from '@orvane/domain';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import { aPatient } from '../../../packages/application/test/a-patient.ts';
import { draftOf } from '../../../packages/application/test/lab.ts';
import { handover } from '../repositories/records.fixture.ts';
import { fetchWithLimits } from './http.ts';
import { type ComputerOptions, setUpTestComputer, type TestComputer } from './test/enrol.ts';

const MEERA = demoId('staff', 'meera');
const SUGAR = demoId('test', 'FBS');

let server: LabServer;
const closing: (() => unknown)[] = [];
beforeEach(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  // `visit` has no approval step of its own, so it relies on this setting for submitted results to
  // be released.
  server.lab.set('approvalMode', 'automatic');
  closing.push(() => server.close());
});
afterEach(async () => {
  // Closes in reverse order, so that the computers are closed before the server they talk to.
  // `splice(0)` also empties the list for the next test.
  for (const close of closing.splice(0).reverse()) await close();
});

async function join(options?: ComputerOptions): Promise<TestComputer> {
  const computer = await setUpTestComputer(server, options);
  closing.push(() => computer.close());
  // The first sync brings the lab's existing records, so a computer knows only what was on the
  // server when it joined, until it syncs again.
  await computer.sync.runOnce();
  return computer;
}

const register = async ({ registerPatient, as }: TestComputer, name: string): Promise<string> =>
  (await registerPatient.execute(await as(MEERA), aPatient({ name }))).patientId;

/** Bills a blood sugar test. */
async function bill({ invoicing, as }: TestComputer, patientId: string): Promise<PlacedPatientInvoice> {
  const walkIn = { patientInvoiceChannelId: demoId('channel', 'walk-in') };
  return invoicing.place(await as(MEERA), draftOf(patientId, [SUGAR], walkIn));
}

const testOf = ({ store }: TestComputer, { patientInvoiceId }: PlacedPatientInvoice): string =>
  store.tx.lab.ordersOfPatientInvoice(patientInvoiceId)[0]?.tests[0]?.id ?? '';

/** Bills a blood sugar test, takes the money and releases the result. */
async function visit(computer: TestComputer, patientId: string, value: string, now = () => new Date()) {
  const { invoicing, lab, store, as } = computer;
  const ctx = await as(MEERA);
  const placed = await bill(computer, patientId);
  const { patientInvoiceId, balanceDuePaise: amountPaise } = placed;
  await invoicing.takePatientPayment(ctx, { patientInvoiceId, modeCode: 'cash', amountPaise });
  const labTestId = testOf(computer, placed);
  // Read again for each call, because saving adds a record: the id expected by `submit` is that of
  // the record just saved, not the one from before `save`.
  const seen = () => ({ labTestId, expectedLatestId: store.tx.lab.records(labTestId).at(-1)?.id ?? null });
  await lab.collect(ctx, { labTestIds: [labTestId], collectedBy: MEERA, collectedAt: now().toISOString() });
  const results = [{ code: 'GLUF', value, calculatedOverride: false, markOverride: null }];
  await lab.save(ctx, { ...seen(), results, remark: '' });
  await lab.submit(ctx, { tests: [seen()] });
  return placed;
}

/**
 * Builds a second sync client on the computer's own store, with only `fetchEarlierResults`
 * replaced. The other methods are bound to the real transport, because otherwise `this` would be
 * the proxy when they are called.
 */
function syncClientOf(
  { transport, syncStore }: TestComputer,
  fetchEarlierResults: SyncTransport['fetchEarlierResults'],
  now = () => new Date(),
): SyncClient {
  const changed = new Proxy<SyncTransport>(transport, {
    get: (real, name: keyof SyncTransport) => (name === 'fetchEarlierResults' ? fetchEarlierResults : real[name]?.bind(real)),
  });
  return new SyncClient({ store: syncStore, transport: changed, clock: { now } });
}

test('a computer that joined today gets only recent work, but knows the previous value of a returning patient', async () => {
  // Ravi's visit 240 days ago is paid and has its result, while the invoice of Owes stays open.
  // That is why a computer joining today gets a visit day for Owes but null for Ravi.
  const longAgo = new Date(Date.now() - 240 * DAY_MS);
  const first = await join({ clock: { now: () => longAgo } });
  const ravi = await register(first, 'Ravi');
  await visit(first, ravi, '95', () => longAgo);
  await bill(first, await register(first, 'Owes'));
  await first.sync.runOnce();

  const asked: string[] = [];
  const counter = await join();
  const bench = await join({
    fetch: (url, init) => {
      if (String(url).endsWith('earlier-results')) asked.push(String(url));
      return fetchWithLimits(url, init);
    },
  });
  expect(bench.store.tx.patients.list({ limit: 9 })).toMatchObject([
    { name: 'Ravi', lastVisitDay: null, mayHaveNewerVisits: true },
    { name: 'Owes', lastVisitDay: expect.any(String) },
  ]);

  // The new invoice makes Ravi's old glucose value relevant again. The bench learns of the invoice
  // from the server and must then fetch the 95 by itself.
  const labTestId = testOf(counter, await bill(counter, ravi));
  await counter.sync.runOnce();
  for (let pass = 0; pass < 3; pass++) await bench.sync.runOnce();
  const previous = async () => (await bench.lab.test(await bench.as(MEERA), labTestId)).previous;
  await expect.poll(previous).toMatchObject({ GLUF: { value: '95', unit: 'mg/dL' } });
  await bench.sync.runOnce();
  // The bench has synced five times by now, once while joining, but sent only two requests. Two is
  // also the number of patients with an open invoice, Owes and Ravi.
  expect(asked).toHaveLength(2);
});

test('a patient whose earlier results can’t be fetched doesn’t delay others, and is asked for again a minute later', async () => {
  const [counter, bench] = [await join(), await join()];
  const names = new Map<string, string>();
  for (const name of ['Asha', 'Biju', 'Celin']) {
    const patientId = await register(counter, name);
    names.set(patientId, name);
    await bill(counter, patientId);
  }
  await counter.sync.runOnce();

  let now = Date.now();
  const asked: string[] = [];
  const fetchEarlierResults: SyncTransport['fetchEarlierResults'] = async patientId => {
    const name = names.get(patientId) ?? '';
    // `push` returns the new length, so exactly the second request fails, whoever it is for.
    if (asked.push(name) === 2) throw new TransportError('SERVER_ERROR');
    return { results: [] };
  };
  const client = syncClientOf(bench, fetchEarlierResults, () => new Date(now));
  // `asked` is never cleared, so each call expects the whole history and not just the newest
  // requests.
  const syncUntilAsked = async (...expected: string[]) => {
    await client.runOnce();
    await expect.poll(() => asked).toEqual(expected);
  };
  // The patient billed last is asked for first. Biju's failure ends this pass, and the next one
  // goes on to Asha without trying Biju again.
  await syncUntilAsked('Celin', 'Biju');
  await syncUntilAsked('Celin', 'Biju', 'Asha');
  // Moves the client's clock on by a minute, after which Biju is due again. This fourth request
  // succeeds, so the last pass adds nothing.
  now += 60_000;
  await syncUntilAsked('Celin', 'Biju', 'Asha', 'Biju');
  await syncUntilAsked('Celin', 'Biju', 'Asha', 'Biju');
});

test('no earlier results are fetched for finished invoices, even if nobody has opened a list on this computer', async () => {
  const [counter, office] = [await join(), await join()];
  const [asha, biju] = [await register(counter, 'Asha'), await register(counter, 'Biju')];
  const finished = await visit(counter, asha, '95');
  await counter.sync.runOnce();
  const offline = vi.fn().mockRejectedValue(new TransportError('OFFLINE'));
  await syncClientOf(office, offline).runOnce();
  // Asha is paid up, but her report hasn't been handed over, so her invoice still counts as
  // unfinished and she is asked for.
  await expect.poll(() => offline.mock.calls).toEqual([[asha]]);

  // Handing over the report finishes the invoice. The record is written straight to the office's
  // store, so no list has to be opened for it to take effect.
  const reported = handover('report', finished.patientInvoiceId, [testOf(office, finished)]);
  office.store.tx.lab.addPatientInvoiceHandover(reported);
  await bill(counter, biju);
  await counter.sync.runOnce();
  const asked = vi.fn().mockResolvedValue({ results: [] });
  await syncClientOf(office, asked).runOnce();
  // Waits until nobody is left to fetch for, so that an unwanted request for Asha would show up in
  // the calls checked next.
  await expect.poll(() => office.syncStore.patientsWithoutEarlierResults(9)).toEqual([]);
  expect(asked.mock.calls).toEqual([[biju]]);
});
