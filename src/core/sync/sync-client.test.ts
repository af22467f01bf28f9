/*
 * Runs sync clients against a real lab server and compares what the server and the computers hold
 * afterwards. To provoke a failure, a test replaces single functions of a computer's transport or
 * store, lets the others through to the real object, and puts a new client on the same records.
 * Most steps are driven by `runOnce`, so a test decides when a pass happens and can check the
 * state between passes. Servers and computers add themselves to one shared list, which is emptied
 * after each test.
 */
import { randomUUID } from 'node:crypto';
import {
  BatchTooLargeError,
  buildOutboxEntry,
  PROTOCOL_VERSION,
  type PushedUnits,
  type RecordRef,
  type Scheduler,
  SyncClient,
  type SyncTransport,
  TransportError,
} from '@orvane/application';
import type { ChangeUnit, PushResponse } from '@orvane/contracts';
import { registerPatient } from '@orvane/domain';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../dev/lab-server/src/index.ts';
import { patientDetails } from '../../../packages/application/test/a-patient.ts';
import { draftOf } from '../../../packages/application/test/lab.ts';
import { setUpTestComputer, type TestComputer } from './test/enrol.ts';

const MEERA = demoId('staff', 'meera');
const closing: (() => unknown)[] = [];
afterEach(async () => {
  // Emptying the list keeps the next test from closing the same things again. The reverse order
  // closes computers before the server they were joined to.
  for (const close of closing.splice(0).reverse()) await close();
});

async function start(options: { mostPushBytes?: number } = {}): Promise<LabServer> {
  const server = await startLabServer({ file: null, setup: demoSetup, ...options });
  closing.push(() => server.close());
  return server;
}

async function join(...args: Parameters<typeof setUpTestComputer>): Promise<TestComputer> {
  const computer = await setUpTestComputer(...args);
  closing.push(() => computer.close());
  return computer;
}

/** Registers patients in one transaction and returns their ids. */
async function register({ store, enrolled }: TestComputer, names: string[]): Promise<string[]> {
  const ctx = { ...enrolled, actorId: MEERA };
  // The patient and the outbox entry are saved together, so there is never a patient that the sync
  // wouldn't send. Tests that count units call this once per patient: seven calls give a push of
  // seven units.
  return store.unitOfWork.run(tx =>
    names.map(name => {
      const { state, event } = registerPatient({ id: randomUUID(), labId: enrolled.labId }, patientDetails(name));
      tx.patients.save(state);
      tx.changes.append(buildOutboxEntry(ctx, randomUUID(), 'patient', state.id, event.type, event.payload, new Date()));
      return state.id;
    }),
  );
}

async function rename({ store, updatePatientDetails, as }: TestComputer, patientId: string, name: string): Promise<void> {
  const held = store.tx.patients.findById(patientId);
  if (!held) throw new Error('That patient is not held');
  // The date of birth is cleared because an age is given in its place. So this edit changes more
  // than the name.
  const typed = { ...held, birth: undefined, age: { value: 36, unit: 'years' }, name } as const;
  // Passes the version and details that the edit started from, as a form does that was opened
  // before the change.
  await updatePatientDetails.execute(await as(MEERA), patientId, { version: held.version, details: held }, typed);
}

/** Bills two invoices with one test each. The first test is marked as not done, so its invoice is finished. */
async function billTwice(computer: TestComputer): Promise<void> {
  const ctx = await computer.as(MEERA);
  const [patientId = ''] = await register(computer, ['Asha']);
  const ofLab = { patientInvoiceChannelId: demoId('channel', 'walk-in') };
  const bill = () => computer.invoicing.place(ctx, draftOf(patientId, [demoId('test', 'AMY')], ofLab));
  const { patientInvoiceId } = await bill();
  await bill();
  // Takes the first test of all orders on the first invoice. The draft has one test, so marking it
  // as not done leaves nothing open there, while the second invoice stays unfinished.
  const [test] = computer.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId).flatMap(order => order.tests);
  await computer.lab.notDone(ctx, { labTestId: test?.id ?? '', reason: 'Left' });
}

/** The computer's real transport, with some functions replaced by the test. */
const instead = ({ transport }: TestComputer, replaced: Partial<SyncTransport>): SyncTransport =>
  new Proxy<SyncTransport>(transport, {
    // The check is for the name, not for a value, so `subscribe: undefined` switches that function
    // off. The object is looked up at each access, so a test can add or delete replacements while
    // the client is running. Other functions are bound to the real transport, because `this` would
    // otherwise be the proxy.
    get(_, name: keyof SyncTransport) {
      return name in replaced ? replaced[name] : transport[name].bind(transport);
    },
  });

/** Creates a sync client for the same computer, with another transport or other timers. */
function clientOf({ syncStore: store, transport, store: { auditOutbox: audit } }: TestComputer, options: object = {}) {
  const problems: string[] = [];
  const clock = { now: () => new Date() };
  const onProblem = (code: string) => problems.push(code);
  // The options come last, so they can replace any of the defaults, including the store and the
  // clock.
  return { client: new SyncClient({ store, transport, clock, audit, onProblem, ...options }), problems };
}

test('a new computer copies the lab’s records and is set up, then sends and receives new changes', async () => {
  const server = await start();
  const first = await join(server);
  const asha = await register(first, ['Asha']);
  await first.sync.runOnce();

  const second = await join(server);
  // Before its first pass, a computer lists the five steps of its setup. Afterwards `firstSync` is
  // null, which marks it as set up.
  expect(await second.sync.status()).toMatchObject({ online: false, lastSyncedAt: null, firstSync: { steps: { length: 5 } } });
  await second.sync.runOnce();
  expect(await second.sync.status()).toMatchObject({ online: true, lastError: null, pending: 0, firstSync: null });
  expect(second.store.tx.patients.findById(asha[0] ?? '')).toMatchObject({ name: 'Asha', version: 1 });

  const [latha] = await register(second, ['Latha']);
  await second.sync.runOnce();
  // The first computer learns of Latha in a pass of its own. Her upload from the second computer
  // doesn't change its records.
  await first.sync.runOnce();
  expect(first.store.tx.patients.findById(latha ?? '')).toMatchObject({ name: 'Latha' });
  expect([...first.problems, ...second.problems]).toEqual([]);
});

test('a push that is too large is halved, and a single change that is too large doesn’t stop others', async () => {
  const server = await start({ mostPushBytes: 4_000 });
  const computer = await join(server);
  for (let n = 0; n < 30; n++) await register(computer, [`Patient ${n}`]);
  // One pass has to deliver all 30 patients, although they don't fit into one request of 4,000
  // bytes.
  await computer.sync.runOnce();
  expect(await computer.sync.status()).toMatchObject({ pending: 0, lastError: null });
  expect(server.lab.log.entries.filter(({ type }) => type === 'PatientRegistered')).toHaveLength(30);

  // The change that can't fit is registered first, so it stands ahead of Asha in the queue.
  for (const name of ['x'.repeat(5_000), 'Asha']) await register(computer, [name]);
  for (let pass = 0; pass < 2; pass++) {
    await computer.sync.runOnce();
    // After the first pass both changes still wait. After the second, Asha's has gone past the
    // large one, which stays and keeps the error visible. The server did answer, so the computer
    // counts as online.
    expect(await computer.sync.status()).toMatchObject({ pending: 2 - pass, lastError: 'BATCH_TOO_LARGE', online: true });
  }
});

test('a push that is too large is halved, rounding up, and after a success the next one has all remaining units', async () => {
  const computer = await join(await start());
  for (let n = 0; n < 7; n++) await register(computer, [`Patient ${n}`]);
  const sizes: number[] = [];
  const push = async ({ units }: { units: readonly ChangeUnit[] }): Promise<PushResponse> => {
    sizes.push(units.length);
    if (units.length > 2) throw new BatchTooLargeError();
    return { results: units.flatMap(unit => unit.entries.map(({ id }) => ({ id, status: 'applied' }) as const)) };
  };
  await clientOf(computer, { transport: instead(computer, { push }) }).client.runOnce();
  // 7 is refused, then 4, and 2 goes through. The next push tries all 5 that remain, then 3, then
  // 2. Of the last 3, a push of 3 fails, 2 goes through and 1 is left.
  expect(sizes).toEqual([7, 4, 2, 5, 3, 2, 3, 2, 1]);
});

test('a push that breaks off on a slow line is sent in smaller parts, and later pushes are whole again', async () => {
  const computer = await join(await start());
  const register7 = async () => {
    for (let n = 0; n < 7; n++) await register(computer, [`Patient ${n}`]);
  };
  await register7();
  const sizes: number[] = [];
  const push = async (request: PushedUnits): Promise<PushResponse> => {
    sizes.push(request.units.length);
    // A time-out doesn't say that the request was too large, so the client has to infer it and try
    // fewer units.
    if (request.units.length > 4) throw new TransportError('TIMEOUT');
    return computer.transport.push(request);
  };
  const { client } = clientOf(computer, { transport: instead(computer, { push }) });
  for (let pass = 0; pass < 2; pass++) await client.runOnce();
  // The push of 7 times out and ends the first pass. The second pass sends 4, which is half of 7
  // rounded up, and then the remaining 3.
  expect(sizes).toEqual([7, 4, 3]);
  expect(await client.status()).toMatchObject({ pending: 0, lastError: null });
  await register7();
  await client.runOnce();
  // The new push has all 7 units again, so the smaller size didn't stick. It times out as well,
  // and this pass doesn't try a smaller one, or the last size would be lower.
  expect(sizes.at(-1)).toBe(7);
});

test('after an outage with only time-outs, one pass sends all waiting changes in growing parts', async () => {
  const computer = await join(await start());
  await computer.sync.runOnce();
  const sizes: number[] = [];
  const timeOut = async () => {
    throw new TransportError('TIMEOUT');
  };
  // The object is changed further down, when the outage ends. The client sees that because the
  // proxy looks up its functions at each access.
  const replaced: Partial<SyncTransport> = { push: timeOut, pull: timeOut };
  const { client } = clientOf(computer, { transport: instead(computer, replaced) });
  for (let n = 0; n < 6; n++) {
    await register(computer, [`Patient ${n}`]);
    await client.runOnce();
  }
  delete replaced.pull;
  replaced.push = request => {
    sizes.push(request.units.length);
    return computer.transport.push(request);
  };
  await client.runOnce();
  // The time-outs have brought the size down to one unit. It grows with each success, so 1, 2 and
  // 3 units carry all six changes within one pass.
  expect(sizes).toEqual([1, 2, 3]);
});

test('an invoice that is too large for the line only delays what depends on it', async () => {
  const server = await start();
  const [here, elsewhere] = [await join(server), await join(server)];
  for (const { sync } of [here, elsewhere]) await sync.runOnce();
  const ctx = await here.as(MEERA);
  const bill = async (patientId = '') => {
    const paid = { patientPayments: [{ modeCode: 'cash', amountPaise: 100 }] };
    const ofLab = { patientInvoiceChannelId: demoId('channel', 'walk-in'), ...paid };
    return (await here.invoicing.place(ctx, draftOf(patientId, [demoId('test', 'AMY')], ofLab))).patientInvoiceId;
  };
  const [asha, latha] = await register(here, ['Asha', 'Latha']);
  const [first, second] = [await bill(asha), await bill(asha)];
  await here.invoicing.takePatientPayment(ctx, { patientInvoiceId: first, modeCode: 'cash', amountPaise: 100 });
  // The drawer holds 300 paise: 100 paid with each of Asha's two invoices and 100 from the later
  // payment. The count matches, so it needs no reason. Latha's invoice is billed afterwards and
  // isn't part of it.
  await here.finance.countCash(ctx, { countedPaise: 300, reason: null, checkedById: null });
  const third = await bill(latha);
  // A patient from another computer shows further down that fetching goes on while uploads are
  // stuck.
  const [ravi = ''] = await register(elsewhere, ['Ravi']);
  await elsewhere.sync.runOnce();

  const tooLarge = new Set([first, second]);
  const push = async (request: PushedUnits): Promise<PushResponse> => {
    const ids = request.units.flatMap(({ entries }) => entries.map(({ aggregateId }) => aggregateId));
    // A request fails if it contains either invoice, whatever else is in it. So the client has to
    // find out which units are to blame.
    if (ids.some(id => tooLarge.has(id))) throw new TransportError('TIMEOUT');
    return here.transport.push(request);
  };
  const { client } = clientOf(here, { transport: instead(here, { push }) });
  const { lastSyncedAt } = await client.status();
  const arrived = () => server.lab.log.entries.filter(({ type }) => type === 'PatientInvoiceIssued').map(one => one.aggregateId);
  // Eight passes leave room to narrow the push down to single units and to get past the ones that
  // fail.
  for (let pass = 0; pass < 8; pass++) await client.runOnce();
  // Latha's invoice doesn't depend on Asha's, so it arrives. The drawer count has to wait, since
  // it includes cash from the invoices that are stuck.
  expect(arrived()).toEqual([third]);
  expect(here.store.tx.patients.findById(ravi)).toMatchObject({ name: 'Ravi' });
  const status = await client.status();
  // The transport reported time-outs, but a unit that fails even on its own is reported as too
  // large.
  expect(status).toMatchObject({ pending: 8, lastError: 'BATCH_TOO_LARGE', online: true });
  expect(status.lastSyncedAt).not.toBe(lastSyncedAt); // a new time tells open screens to reload

  tooLarge.delete(second);
  for (let pass = 0; pass < 2; pass++) await client.runOnce();
  // Asha's second invoice doesn't need the first one, so it arrives as soon as the line can carry
  // it.
  expect(arrived()).toEqual([third, second]);
  tooLarge.clear();
  await client.runOnce();
  expect(await client.status()).toMatchObject({ pending: 0, lastError: null });
  // The server compared the drawer count with all the cash that belongs to it.
  expect(server.lab.log.entries.filter(({ type }) => type === 'FlagRaised')).toEqual([]);
  // The count comes last in the log. Had it arrived before the payments, the server would have
  // compared 300 paise with less cash and raised a flag.
  expect(server.lab.log.entries.at(-1)).toMatchObject({ type: 'CashDrawerCounted' });
});

/** All records of a computer, without its own identity and state. */
function labHeldBy({ store: { db } }: TestComputer): object {
  const tables = db.prepare<[], string>("SELECT name FROM sqlite_schema WHERE type = 'table' ORDER BY name").pluck().all();
  const held = tables.map(name => [name, db.prepare(`SELECT * FROM ${name}`).all()]);
  // These tables differ between computers even if the lab's records are the same. Spreading them
  // last replaces their rows with null.
  const itsOwn = { lab_computer_identity: null, local_state: null, patient_earlier_results_fetched: null };
  return { ...Object.fromEntries(held), ...itsOwn };
}

test('a first copy that breaks off continues page by page, and gives the same records', async () => {
  const server = await start();
  const counter = await join(server);
  await counter.sync.runOnce();
  // Gives the copy both a finished and an unfinished invoice to reproduce.
  await billTwice(counter);
  await counter.sync.runOnce();
  // This computer copies everything without an interruption, and its records are the standard for
  // the other one.
  const atOnce = await join(server);
  await atOnce.sync.runOnce();

  const computer = await join(server);
  const asked: string[] = [];
  // The server can't be reached at first. Then the connection breaks during the start, and again during the second page.
  const breaksOff = [false, true, undefined, true];
  const ask = (what: string) => {
    // `push` returns the new length, so one less is the position of this request.
    const how = breaksOff[asked.push(what) - 1];
    if (how !== undefined) throw new TransportError('OFFLINE', how);
  };
  const onPoorLine = instead(computer, {
    async start() {
      ask('start');
      return computer.transport.start();
    },
    async pull(after, limit) {
      ask(`${after}: ${limit}`);
      // Two entries per page force several pages from a small log, while `asked` keeps the limit
      // that the client wanted.
      return computer.transport.pull(after, 2);
    },
  });
  const { client } = clientOf(computer, { transport: onPoorLine });
  for (let pass = 0; pass < 4; pass++) await client.runOnce();
  // The start fails twice, and the client then pages from position 0 instead. The first page ends
  // at 2, and the second request breaks off. The next pass goes on from 2, not from 0, with the
  // limit halved to 100. After that success the limit grows again.
  expect(asked).toEqual(['start', 'start', '0: 200', '2: 200', '2: 100', '4: 111']);
  const lab = labHeldBy(computer);
  expect(lab).toEqual(labHeldBy(atOnce));
  // Makes sure that the finished invoice was among the compared records. Two empty tables would be
  // equal as well.
  expect(lab).toMatchObject({ lab_patient_invoice_closed: { length: 1 } });
  expect(await client.status()).toMatchObject({ firstSync: null, lastError: null });
});

test('several sync requests during a pass cause only one more pass', async () => {
  const computer = await join(await start());
  const fetchDirectory = vi.fn(() => computer.transport.fetchDirectory());
  const { client } = clientOf(computer, { transport: instead(computer, { fetchDirectory }) });
  await Promise.all([client.runOnce(), client.runOnce(), client.runOnce(), client.runOnce()]);
  // The directory is fetched once per pass. The first call starts a pass, and the three that come
  // during it share the one after it.
  expect(fetchDirectory).toHaveBeenCalledTimes(2);
});

test('a sync request at the end of a pass always causes another pass', async () => {
  const computer = await join(await start());
  const { syncStore } = computer;
  let passes = 0;
  let asLastStep = () => {};
  // A pass asks for pending units, so these calls serve to count passes.
  const pendingUnits = (...asked: Parameters<typeof syncStore.pendingUnits>) => {
    passes++;
    return syncStore.pendingUnits(...asked);
  };
  const setLastSyncedAt = async (...at: Parameters<typeof syncStore.setLastSyncedAt>) => {
    await syncStore.setLastSyncedAt(...at);
    // Not awaited, so the pass goes on to its end while the new request is being made beside it.
    asLastStep();
  };
  const store = new Proxy(syncStore, {
    get: (_, name: keyof typeof syncStore) =>
      ({ pendingUnits, setLastSyncedAt })[name as string] ?? syncStore[name].bind(syncStore),
  });
  const { client } = clientOf(computer, { store });
  for (let steps = 0; steps < 30; steps++) {
    const answered = new Promise<number>(resolve => {
      asLastStep = async () => {
        // Removes itself first. The pass that it requests also sets the time, and would otherwise
        // request another one without end.
        asLastStep = () => {};
        // Each `await null` lets other waiting promise callbacks run first. Going from 0 to 29 of
        // them moves the request across the moments in which the pass ends, including the one
        // where it could be taken for still running.
        for (let step = 0; step < steps; step++) await null;
        const before = passes;
        await client.runOnce();
        resolve(passes - before);
      };
    });
    await client.runOnce();
    // The request came after this pass had done its work, so it needs one pass of its own. With 0,
    // a change saved at that moment would stay unsent until the next timer.
    expect(await answered).toBe(1);
  }
});

test('the wait between passes grows after failures, and is normal again after a success', async () => {
  const computer = await join(await start());
  const waits: number[] = [];
  let fire = () => {};
  // Keeps the work and the wait instead of starting a timer. The test calls `fire` when the time
  // would be up, so forty passes take no waiting.
  const scheduler: Scheduler = {
    set: (work, ms) => {
      waits.push(ms);
      fire = work;
    },
    clear: () => {},
  };
  let offline = true;
  const pull = (after: string, limit: number) =>
    offline ? Promise.reject(new TransportError('OFFLINE')) : computer.transport.pull(after, limit);
  // Without `subscribe`, no hints from the server can start a pass, and the timer is the only
  // cause left.
  const { client, problems } = clientOf(computer, { scheduler, transport: instead(computer, { pull, subscribe: undefined }) });
  client.start();
  await client.settled();
  for (let failed = 1; failed < 40; failed++) {
    fire();
    await client.settled();
  }
  // The wait doubles from 2 seconds up to 32. The next step would be 64, but 60 is the most.
  expect(waits.slice(0, 7)).toEqual([2_000, 4_000, 8_000, 16_000, 32_000, 60_000, 60_000]);
  expect(new Set(waits.slice(5))).toEqual(new Set([60_000]));
  // Forty passes failed in the same way, and the problem was reported once.
  expect(problems).toEqual(['OFFLINE']);
  offline = false;
  fire();
  await client.settled();
  expect(waits.at(-1)).toBe(30_000);
  client.stop();
});

test('a wrong clock is reported while the server can be reached, and the latest time seen never passes the server’s or this computer’s time', async () => {
  const computer = await join(await start());
  const HOUR = 3_600_000;
  let aheadMs: number | null = 24 * HOUR;
  const now = Date.parse('2026-11-09T04:30:00.000Z');
  const clock = { now: () => new Date(now) };
  const { client } = clientOf(computer, { clock, transport: instead(computer, { clockAheadMs: () => aheadMs }) });
  const told: unknown[] = [];
  // The loop assigns to `aheadMs` itself, which the replaced `clockAheadMs` reads. A positive
  // value means that this computer's clock is ahead of the server's.
  for (aheadMs of [24 * HOUR, -2 * HOUR, HOUR / 6, null, HOUR / 120]) {
    await client.runOnce();
    const seenAt = await computer.store.logins.latestSeenAt();
    // Each row has the reported minutes and the latest time seen, in hours from this computer's
    // time.
    told.push([(await client.status()).clockAheadMinutes, (Date.parse(seenAt ?? '') - now) / HOUR]);
  }
  // At 24 hours ahead, the server's time is 24 hours earlier, and that is stored. At 2 hours
  // behind, the server's time would be later than this computer's, so its own time is the limit.
  // Ten minutes are too few to report, but still count for the stored time. If the difference is
  // unknown, or just 30 seconds, this computer's time is stored.
  expect(told).toEqual([
    [1440, -24],
    [-120, 0],
    [null, -1 / 6],
    [null, 0],
    [null, 0],
  ]);
});

describe('a pass', () => {
  test('stops if the server leaves out a result or the log position doesn’t advance', async () => {
    const computer = await join(await start());
    await register(computer, ['Asha', 'Latha']);
    const [unit] = await computer.syncStore.pendingUnits(200);
    const answered = unit?.entries[0]?.id ?? '';
    // The server answers for one entry and leaves out the other. A missing answer must not pass
    // for a success, so the other change stays pending.
    const push = async (): Promise<PushResponse> => ({ results: [{ id: answered, status: 'applied' }] });
    const incomplete = clientOf(computer, { transport: instead(computer, { push }) }).client;
    await incomplete.runOnce();
    expect(await incomplete.status()).toMatchObject({ lastError: 'PUSH_INCOMPLETE', pending: 1 });

    // Says that there is more but gives back the position that was asked for. A client that
    // trusted `hasMore` alone would request the same page forever.
    const pull = async (after: string) => ({ entries: [], nextAfter: after, hasMore: true });
    const stuck = clientOf(computer, { transport: instead(computer, { pull }) }).client;
    await stuck.runOnce();
    // The real push had already delivered the remaining change, so nothing is pending although the
    // fetch failed.
    expect(await stuck.status()).toMatchObject({ lastError: 'PULL_NO_PROGRESS', pending: 0 });
  });

  test('finishes without the staff list, but reports this once and doesn’t mark a new computer as set up', async () => {
    const computer = await join(await start());
    const fetchDirectory = () => Promise.reject(new TransportError('OFFLINE'));
    const { client, problems } = clientOf(computer, { transport: instead(computer, { fetchDirectory }) });
    await client.runOnce();
    await client.runOnce();
    const status = await client.status();
    expect(status).toMatchObject({ online: true, lastError: null });
    // Just the step for the staff list has failed. The later steps still ran, and `firstSync`
    // remains until that step succeeds.
    expect(status.firstSync?.steps.map(({ state }) => state)).toEqual(['done', 'failed', 'done', 'done', 'done']);
    expect(problems).toEqual(['DIRECTORY_OFFLINE']);
  });

  test('ends at once on a computer that the lab has blocked', async () => {
    const server = await start();
    const computer = await join(server);
    await computer.sync.runOnce();
    const blockedAt = new Date().toISOString();
    server.lab.set(
      'computers',
      server.lab.setup.computers.map(one => ({ ...one, blockedAt })),
    );
    await computer.sync.runOnce();
    // The server answered, even if with a refusal, so the computer is online and blocked at once.
    expect(await computer.sync.status()).toMatchObject({ blocked: true, online: true, lastError: 'LAB_COMPUTER_BLOCKED' });
  });
});

test('nothing can be saved on a computer that was retired, but people can go on working on a blocked one', async () => {
  const server = await start();
  const computer = await join(server);
  const change = async (state: { blockedAt: string | null; retiredAt: string | null }) => {
    server.lab.set(
      'computers',
      server.lab.setup.computers.map(one => ({ ...one, ...state })),
    );
    // The computer learns its new state in a pass. Until then it would go on as before.
    await computer.sync.runOnce();
  };
  const at = new Date().toISOString();
  await change({ blockedAt: at, retiredAt: null });
  await register(computer, ['Asha']);
  await change({ blockedAt: null, retiredAt: at });
  // The store itself refuses the transaction, so this holds for any change and not just for a
  // certain screen.
  await expect(register(computer, ['Dinu'])).rejects.toMatchObject({ code: 'THIS_COMPUTER_RETIRED' });
  const { pull } = computer.transport;
  // Replaces the function on the transport that `computer.sync` uses. A pass without a connection
  // brings no news, so it must not lift the retirement.
  computer.transport.pull = () => Promise.reject(new TransportError('OFFLINE'));
  await computer.sync.runOnce();
  expect(await computer.sync.status()).toMatchObject({ blocked: true, lastError: 'LAB_COMPUTER_RETIRED' });
  computer.transport.pull = pull;
  // If the server was wrong, the next sync ends this.
  await change({ blockedAt: null, retiredAt: null });
  await register(computer, ['Dinu']);
});

test('records that the server can’t send don’t keep others from being fetched', async () => {
  const computer = await join(await start());
  const { db } = computer.store;
  const want = db.prepare("INSERT INTO record_wanted VALUES ('patient-payment', ?, ?)");
  // The records get rising times, so `record-119` is the newest of the 120.
  for (let n = 0; n < 120; n++) want.run(`record-${n}`, new Date(n).toISOString());
  const fetchRecords = async ({ aggregateId }: RecordRef) => {
    // The newest record is the only one that gets an answer. The client reaches it only if the 119
    // that fail don't take up every request. An empty answer settles the record too, so that it is
    // no longer wanted.
    if (aggregateId === 'record-119') return { entries: [] };
    throw new TransportError('SERVER_ERROR');
  };
  const { client } = clientOf(computer, { transport: instead(computer, { fetchRecords }) });
  for (let pass = 0; pass < 3; pass++) await client.runOnce();
  expect(await computer.syncStore.wantedRecords(200)).toHaveLength(119);

  db.exec('DELETE FROM record_wanted'); // each record came together with another one
  const wantedRecords = vi.spyOn(computer.syncStore, 'wantedRecords');
  for (let pass = 0; pass < 2; pass++) await client.runOnce();
  // Once the list is empty, the client asks for 50 records again, whatever it needed to get past
  // the failing ones.
  expect(wantedRecords).toHaveBeenLastCalledWith(50);
});

test('a change that the server postponed and then stored anyway doesn’t block others', async () => {
  const server = await start();
  const [here, elsewhere] = [await join(server), await join(server)];
  const [asha = ''] = await register(here, ['Asha']);
  for (const { sync } of [here, elsewhere]) await sync.runOnce();

  await rename(here, asha, 'Asha K');
  // The first upload is still running when the server responds to the second. Another computer already edits the new version.
  const push = async ({ units }: PushedUnits): Promise<PushResponse> => {
    await here.transport.push({ protocolVersion: PROTOCOL_VERSION, units });
    await elsewhere.sync.runOnce();
    await rename(elsewhere, asha, 'Asha Kumari');
    await elsewhere.sync.runOnce();
    // The server already has the change, but this computer is told to send it later. So its edit
    // is still pending when its own version and a newer one come back in the log.
    return { results: units.flatMap(unit => unit.entries.map(({ id }) => ({ id, status: 'later' }) as const)) };
  };
  await clientOf(here, { transport: instead(here, { push }) }).client.runOnce();
  await here.sync.runOnce();
  // Version 1 is the registration, 2 is the edit made here and 3 is the edit from the other
  // computer. The pending edit must not hide version 3.
  expect(here.store.tx.patients.findById(asha)).toMatchObject({ name: 'Asha Kumari', version: 3 });
  await rename(elsewhere, asha, 'Asha Kumari K');
  for (const { sync } of [elsewhere, here]) await sync.runOnce();
  // Another round shows that nothing is left behind that would hold up later changes to this
  // patient.
  expect(await here.sync.status()).toMatchObject({ lastError: null, pending: 0 });
  expect(here.store.tx.patients.findById(asha)).toMatchObject({ name: 'Asha Kumari K' });
});

test('if the server refuses an edit, the changes that others made to the patient meanwhile are applied', async () => {
  const server = await start();
  const [here, elsewhere] = [await join(server), await join(server)];
  const [asha = ''] = await register(here, ['Asha']);
  for (const { sync } of [here, elsewhere]) await sync.runOnce();
  await rename(here, asha, 'Asha K');
  // Both computers start from version 1, so both edits make a version 2. The server gets just this
  // one.
  await rename(elsewhere, asha, 'Asha Kumari');
  await elsewhere.sync.runOnce();
  // The first answer leaves the edit waiting while the other computer's change comes in. The
  // second one ends the wait, and the local edit has to give way to that change.
  for (const answer of [{ status: 'later' }, { status: 'refused', reason: 'ACTOR_DEACTIVATED' }] as const) {
    const push = async ({ units }: PushedUnits): Promise<PushResponse> => ({
      results: units.flatMap(unit => unit.entries.map(({ id }) => ({ id, ...answer }))),
    });
    await clientOf(here, { transport: instead(here, { push }) }).client.runOnce();
  }
  expect(here.store.tx.patients.findById(asha)).toMatchObject({ name: 'Asha Kumari', version: 2 });
  expect(await here.syncStore.counts()).toMatchObject({ pending: 0, refused: 1 });
  // The patient was brought up to date within these passes, so no record is left to be fetched.
  expect(await here.syncStore.wantedRecords(50)).toEqual([]);
});

test('refused changes are kept as refused, with the server’s reason if there is one', async () => {
  const computer = await join(await start());
  for (const name of ['Asha', 'Latha']) await register(computer, [name]);
  const push = async ({ units }: PushedUnits): Promise<PushResponse> => ({
    results: units.flatMap(({ entries }, place) =>
      entries.map(({ id }) => ({ id, status: 'refused', ...(place > 0 && { reason: 'ACTOR_DEACTIVATED' }) })),
    ),
  });
  await clientOf(computer, { transport: instead(computer, { push }) }).client.runOnce();
  const reasons = ['REFUSED', 'ACTOR_DEACTIVATED'].map(reason => ({ reason, count: 1 }));
  expect(await computer.syncStore.turnedAway()).toEqual(reasons);
});

test('a change on another computer arrives at once after a hint from the server', async () => {
  const server = await start();
  const [first, second] = [await join(server), await join(server)];
  first.sync.start();
  // Waits for the first pass, so that it can't be the one that brings Asha.
  await first.sync.settled();
  const [asha] = await register(second, ['Asha']);
  await second.sync.runOnce();
  // Nothing calls `runOnce` on the first computer. After a success the timer waits 30 seconds, so
  // an arrival within 20 must come from the hint.
  await vi.waitFor(() => expect(first.store.tx.patients.findById(asha ?? '')).toMatchObject({ name: 'Asha' }), 20_000);
});
