/*
 * Tests the core of the desktop application on the store of a test lab, whose clock the tests can
 * set. `compose` builds a core on the current `lab`. Its transport fails on each call unless the
 * test supplies an answer, so results come from the local store or from the test's own fakes.
 * Tests prepare data through the lab's helpers, the core or direct writes to the store, and then
 * check what the core returns, stores or calls. Two tests near the end use `createDesktopCore`
 * with database files of their own. After each test, the composed cores are closed before the lab.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  AccessError,
  LabComputerBlockedError,
  type SyncTransport,
  TransportError,
  UpgradeRequiredError,
} from '@orvane/application';
import { DomainError } from '@orvane/domain';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { draftOf, openTestLab, type TestLab } from '../../packages/application/test/lab.ts';
import * as small from '../../packages/application/test/small-lab.ts';
import { type CompositionOptions, composeCore, createDesktopCore, type DesktopCore } from './desktop-core.ts';
import { saveDirectory } from './repositories/directory.ts';
import { SET_UP_KEY, setLocalState } from './repositories/local-state.ts';
import { saveCatalog, saveReportSetup } from './repositories/snapshots.ts';
import { withSafeFetchCurrentErrors } from './server-calls.ts';

const { ASHA, BINU, CHITRA, COUNTER, DOCTOR, LAB, TESTS } = small;
const IDENTITY = { labId: LAB, labComputerId: COUNTER, labName: 'Kayal', labComputerToken: 'token' };
const PICTURE = { contentType: 'image/png', bytes: Buffer.from([1, 2, 3]) } as const;

/**
 * A promise of `never` fits the return type of any transport method, so this one function can
 * stand for all of them.
 */
const unreachable = async (): Promise<never> => {
  throw new TransportError('OFFLINE');
};
const noServer: SyncTransport = {
  push: unreachable,
  pull: unreachable,
  start: unreachable,
  fetchRecords: unreachable,
  fetchEarlierResults: unreachable,
  fetchDirectory: unreachable,
  fetchCatalog: unreachable,
  fetchInvoicingSetup: unreachable,
  fetchReportSetup: unreachable,
  fetchAsset: unreachable,
  pushAudit: unreachable,
};

let lab: TestLab;
const cores: DesktopCore[] = [];
beforeEach(() => {
  lab = openTestLab();
});
// The cores go first because they work on the lab's store. `splice(0)` also empties the list, so
// the next test doesn't close them again. Some tests close their core themselves or compose two
// cores on one store, so `close` has to bear being called again.
afterEach(async () => {
  for (const core of cores.splice(0)) await core.close();
  lab.close();
});

/**
 * `transport` is taken out of the options because it is merged method by method: `{ push }`
 * replaces `push` and leaves the other methods failing. If it stayed in `options`, the last spread
 * would replace the whole merged transport. The other options do override the defaults, so
 * `identityOverride: null` gives a core without a preset identity.
 */
function compose({
  transport,
  ...options
}: Partial<Omit<CompositionOptions, 'transport'>> & { transport?: Partial<SyncTransport> } = {}) {
  const { clock, ids, store } = lab;
  const core = composeCore(store, {
    clock,
    ids,
    appVersion: '1.0.0',
    identityOverride: IDENTITY,
    transport: { ...noServer, ...transport },
    ...options,
  });
  cores.push(core);
  return core;
}
const request = (actorId: string) => ({ labId: LAB, labComputerId: COUNTER, actorId });

describe('the context of a request', () => {
  test('contains the discount and refund limits from the current staff list', async () => {
    const core = compose();
    const limitsOf = async (id: string) => {
      const { discountLimitBp, refundLimitPaise } = await core.invoicing.context(request(id));
      return [discountLimitBp, refundLimitPaise];
    };
    expect(await limitsOf(ASHA)).toEqual([1000, 50_000]);
    expect(await limitsOf(CHITRA)).toEqual([0, null]);
    // An id that isn't in the staff list gets 0 for both limits. For the refund limit this differs
    // from Chitra's null, so the two values must not be mixed up.
    expect(await limitsOf(randomUUID())).toEqual([0, 0]);
    // The same core is asked again after the staff list was replaced by an empty one. Asha's
    // limits fall from 1000 and 50,000 to 0, which shows that they are read for each request and
    // not kept from the start.
    saveDirectory(lab.store.db, { ...small.directory, version: 'staff-2', staff: [] });
    expect(await limitsOf(ASHA)).toEqual([0, 0]);
  });

  // The first row holds usable settings, which are taken over. In the other rows they are unusable
  // or missing and the defaults apply: an empty time zone becomes Asia/Kolkata, and 72.5 becomes
  // 80 instead of being rounded to 72 or 73.
  test.each([
    [{ timeZone: 'Asia/Dubai', sloAtRiskPercent: 60 }, 'Asia/Dubai', 60],
    [{ timeZone: '', sloAtRiskPercent: 72.5 }, 'Asia/Kolkata', 80],
    [{ timeZone: undefined, sloAtRiskPercent: undefined }, 'Asia/Kolkata', 80],
  ])(
    'takes the time zone and the at-risk percentage from the lab’s settings %j',
    async (settings, timeZone, sloAtRiskPercent) => {
      const core = compose();
      const held = { ...small.directory.settings, ...settings };
      saveDirectory(lab.store.db, { ...small.directory, version: 'staff-2', settings: held });
      expect(await core.lab.context(request(ASHA))).toMatchObject({
        ...request(ASHA),
        timeZone,
        sloAtRiskPercent,
        discountLimitBp: 1000,
      });
      const office = await core.finance.context(request(BINU), ['voucher-entries.manage']);
      // `toEqual` also fails on additional fields, so this shows that the finance context has the
      // given permissions but no discount or refund limit.
      expect(office).toEqual({ ...request(BINU), permissions: ['voucher-entries.manage'], timeZone });
    },
  );
});

test('commands request a sync after they commit; reads and refused commands don’t', async () => {
  const core = compose();
  const asked = vi.spyOn(core.sync, 'notifyLocalChange');
  // Counts the sync requests of one piece of work. Clearing the spy first keeps earlier calls out
  // of the count, and swallowing the error lets a refused command be counted like one that
  // succeeds.
  const times = async (work: () => Promise<unknown>) => {
    asked.mockClear();
    await work().catch(() => {});
    return asked.mock.calls.length;
  };
  const ctx = await core.lab.context(request(ASHA));
  const office = await core.finance.context(request(ASHA), ['voucher-entries.manage', 'cash-drawers.count']);
  const patientId = await lab.register();
  let patientInvoiceId = '';
  // Stores the new invoice's id for the reads below. The properties of the object in the check are
  // evaluated from top to bottom, so `placing` has to stay above `reading`.
  const place = async () => {
    ({ patientInvoiceId } = await core.invoicing.place(ctx, draftOf(patientId, [TESTS.haemoglobin])));
  };
  const count = { countedPaise: 0, reason: null, checkedById: null };
  expect({
    placing: await times(place),
    refused: await times(() => core.invoicing.place(ctx, draftOf(randomUUID(), [TESTS.haemoglobin]))),
    reading: await times(async () => {
      await core.invoicing.get(ctx, patientInvoiceId);
      await core.invoicing.list(ctx, { limit: 10 });
      await core.lab.workInvoiceList(ctx, null);
      await core.home.toCollect(ctx);
      await core.documents.report(ctx, patientInvoiceId);
      await core.finance.drawerNow(office);
      await core.flags.list(office);
      await core.listPatients.execute({ limit: 10 });
    }),
    counting: await times(() => core.finance.countCash(office, count)),
  }).toEqual({ placing: 1, refused: 0, reading: 0, counting: 1 });
});

test('no closed work is removed before the lab’s records are copied completely', async () => {
  const removeOld = vi.spyOn(lab.store.holding, 'removeOld');
  compose();
  // Waits until the queued work of the store is done. Without this, the check below could pass
  // just because the removal hadn't had its turn yet.
  await lab.store.unitOfWork.idle();
  expect(removeOld).not.toHaveBeenCalled();
  // Marks the copying as complete. The first core was composed before this, so a second one is
  // composed, and the single call counted at the end is for both cores together.
  setLocalState(lab.store.db, SET_UP_KEY, lab.clock.now().toISOString());
  compose();
  await lab.store.unitOfWork.idle();
  expect(removeOld).toHaveBeenCalledOnce();
});

test('billing a returning patient fetches their earlier results and keeps those of other patients', async () => {
  const atServer = new Map<string, string>();
  const fetchEarlierResults = async (patientId: string) => {
    const value = atServer.get(patientId) ?? '';
    return { results: [{ testId: TESTS.haemoglobin, code: 'HB', value, releasedAt: '2025-01-02T04:00:00.000Z' }] };
  };
  const core = compose({ transport: { fetchEarlierResults } });
  const ctx = await core.lab.context(request(ASHA));
  const [ravi, devi] = [await lab.register({ name: 'Ravi' }), await lab.register({ name: 'Devi' })];
  // Reads the stored haemoglobin values straight from the local store, first Ravi's and then
  // Devi's. A patient without an earlier result gives undefined.
  const held = () =>
    [ravi, devi].map(id => lab.store.tx.lab.previousResult(id, TESTS.haemoglobin, 'HB', lab.clock.now().toISOString())?.value);
  // Bills glucose while the server answers with a haemoglobin result, so a stored haemoglobin
  // value can only come from the fetch and not from the invoice itself.
  const bill = async (patientId: string, value: string) => {
    atServer.set(patientId, value);
    await core.invoicing.place(ctx, draftOf(patientId, [TESTS.glucose]));
  };
  await bill(ravi, '13');
  // The results may arrive after `place` has returned, so the store is polled. Ravi's 13 comes
  // first, Devi's 11 is added next to it, and the second bill for Ravi replaces his 13 with 14
  // while the 11 stays.
  await expect.poll(held).toEqual(['13', undefined]);
  await bill(devi, '11');
  await expect.poll(held).toEqual(['13', '11']);
  await bill(ravi, '14');
  await expect.poll(held).toEqual(['14', '11']);
});

test('an invoice is read with the names of its doctor, its patient and the staff who worked on it', async () => {
  const core = compose();
  const ctx = await core.lab.context(request(ASHA));
  const draft = draftOf(await lab.register({ name: 'Ravi', phone: '98470 12345' }), [TESTS.haemoglobin], {
    patientInvoiceDoctorId: DOCTOR,
  });
  const { patientInvoiceId, balanceDuePaise } = await core.invoicing.place(ctx, draft);
  await core.invoicing.takePatientPayment(
    { ...ctx, actorId: CHITRA },
    { patientInvoiceId, modeCode: 'cash', amountPaise: balanceDuePaise },
  );
  // This actor isn't in the staff list, like someone whose entry has been removed. The handover is
  // still recorded with the id, but there is no name to show for it.
  const gone = { ...ctx, actorId: randomUUID() };
  const { id } = await core.documents.handOver(gone, {
    patientInvoiceId,
    document: 'patient-invoice',
    how: 'printed',
    tests: [],
    phone: null,
    goAheadReason: null,
  });

  const view = await core.invoicing.get(ctx, patientInvoiceId);
  const [order] = lab.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId);
  const doctor = small.invoicingSetup.patientInvoiceDoctors.find(one => one.id === DOCTOR)?.name;
  expect(view).toMatchObject({
    patientInvoice: { id: patientInvoiceId, patientInvoiceDoctorName: doctor },
    state: { balanceDuePaise: 0 },
    patient: { name: 'Ravi', phone: '98470 12345' },
    staffNames: { [ASHA]: 'Asha', [CHITRA]: 'Chitra' },
    orderAndHandoverIds: [order?.id, id],
    handovers: [{ id, staffId: gone.actorId, tests: 0 }],
  });
  // `toMatchObject` ignores additional keys, so the count is needed to prove that the unknown
  // actor didn't get an entry among the names.
  expect(Object.keys(view.staffNames)).toHaveLength(2);
  expect(await core.invoicing.list(ctx, { limit: 10 })).toMatchObject([
    { patientName: 'Ravi', patientSex: 'male', patientAge: { unit: 'years' }, patientInvoice: { id: patientInvoiceId } },
  ]);
  // The invoice is in the same store, but a request for another lab must not find it.
  expect(await core.invoicing.list({ ...ctx, labId: small.OTHER_LAB }, { limit: 10 })).toEqual([]);
});

test('a test lacks a signatory if neither its department nor the approver has one, unless nobody in the lab signs', async () => {
  const core = compose();
  // Without departments, only the approver's own signature can count. Asha has none, so the test
  // lacks a signatory; Chitra has one, so it doesn't.
  saveReportSetup(lab.store.db, { ...small.reportSetup, revision: 'report-2', departments: [] });
  const { patientInvoiceId } = await lab.place(draftOf(await lab.register(), [TESTS.haemoglobin]));
  const labTestId = lab.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId)[0]?.tests[0]?.id ?? '';
  const lacksSignatory = async (approver: string) => (await core.lab.test(lab.as(approver), labTestId)).lacksSignatory;
  expect([await lacksSignatory(ASHA), await lacksSignatory(CHITRA)]).toEqual([true, false]);
  // With the list of signatories empty too, nobody in the lab signs. A missing signature is then
  // normal, and the answer for Asha changes from true to false.
  const unsigned = { ...small.reportSetup, revision: 'report-3', departments: [], patientInvoiceReportSignatories: [] };
  saveReportSetup(lab.store.db, unsigned);
  expect(await lacksSignatory(ASHA)).toBe(false);
});

test('an invoice says whether it has results, unless their sample was rejected', async () => {
  const core = compose();
  const ctx = await core.lab.context(request(ASHA));
  const { patientInvoiceId } = await lab.place(draftOf(await lab.register(), [TESTS.haemoglobin]));
  const labTestId = lab.store.tx.lab.ordersOfPatientInvoice(patientInvoiceId)[0]?.tests[0]?.id ?? '';
  const hasResults = async () => (await core.invoicing.get(ctx, patientInvoiceId)).hasResults;
  const collectedAt = lab.clock.now().toISOString();
  const [collected] = await core.lab.collect(ctx, { labTestIds: [labTestId], collectedBy: ASHA, collectedAt });
  expect(await hasResults()).toBe(false);
  const results = [{ code: 'HB', value: '14.2', calculatedOverride: false, markOverride: null }];
  // `expectedLatestId` is the id that `collect` returned, so the result is saved on top of the
  // step that the caller has just seen. Collecting alone gives no results, saving does, and the
  // rejection takes them away again.
  await core.lab.save(ctx, { labTestId, expectedLatestId: collected?.id ?? null, results, remark: '' });
  expect(await hasResults()).toBe(true);
  await core.lab.reject(ctx, { labTestId, reason: 'Clotted' });
  expect(await hasResults()).toBe(false);
});

test('an unpaid invoice of an earlier day is still listed for collection after its tests are finished', async () => {
  const core = compose();
  const place = async () => lab.place(draftOf(await lab.register(), [TESTS.haemoglobin]));
  const [done, paid] = [await place(), await place()];
  const payment = { patientInvoiceId: paid.patientInvoiceId, modeCode: 'cash', amountPaise: paid.balanceDuePaise };
  await lab.takePayment.execute(lab.as(), payment);
  // Both invoices are marked as closed directly in the table, which spares the test all the lab
  // steps. They now differ only in their payment.
  for (const { patientInvoiceId } of [done, paid]) {
    lab.store.db.prepare('INSERT INTO lab_patient_invoice_closed VALUES (?)').run(patientInvoiceId);
  }
  lab.clock.set('2025-03-11T10:00:00+05:30');
  // Neither invoice is in the work list any more, so the collection list can't be derived from it.
  // That list still has the unpaid invoice, and its total of 1 shows that the paid one is left
  // out.
  expect(await core.lab.openWorkInvoices(lab.as())).toEqual([]);
  const { patientInvoiceId, balanceDuePaise } = done;
  expect(await core.home.toCollect(lab.as())).toMatchObject({ total: 1, rows: [{ patientInvoiceId, balanceDuePaise }] });
});

test('all unpaid invoices are counted for collection, and the oldest are listed first', async () => {
  const core = compose();
  const patientId = await lab.register();
  const place = () => lab.place(draftOf(patientId, [TESTS.haemoglobin]));
  const oldest = await place();
  lab.clock.set('2025-03-11T10:00:00+05:30');
  // One invoice of the earlier day and 100 of this day make 101. The total is compared instead of
  // the number of rows, so the count has to be complete even if fewer rows are listed.
  for (let n = 0; n < 100; n++) await place();
  const { total, rows } = await core.home.toCollect(lab.as());
  expect([total, rows[0]?.patientInvoiceId]).toEqual([101, oldest.patientInvoiceId]);
});

describe('a report picture', () => {
  test('is fetched once and then stored', async () => {
    const fetchAsset = vi.fn(async () => PICTURE);
    const core = compose({ transport: { fetchAsset } });
    const id = randomUUID();
    // The second round has to return the same bytes without another fetch, so they must come from
    // the store.
    for (let time = 0; time < 2; time++) expect(await core.documents.asset(id)).toEqual(PICTURE.bytes);
    expect(fetchAsset).toHaveBeenCalledOnce();
  });

  test('that arrives too late is missing from this document and used in the next', async () => {
    // The test itself decides when the picture arrives. The first request gives up after 10 ms and
    // returns null, but its fetch goes on.
    const arriving = Promise.withResolvers<typeof PICTURE>();
    const core = compose({ transport: { fetchAsset: () => arriving.promise }, assetWaitMs: 10 });
    const id = randomUUID();
    expect(await core.documents.asset(id)).toBeNull();
    arriving.resolve(PICTURE);
    // Storing the picture takes a moment after the fetch has ended, so the request is repeated
    // until it returns the bytes.
    await vi.waitFor(async () => expect(await core.documents.asset(id)).toEqual(PICTURE.bytes));
  });

  test('that can’t be fetched is left out', async () => {
    expect(await compose().documents.asset(randomUUID())).toBeNull();
  });
});

test('the letterhead is printed unless this computer is set to leave its space blank', async () => {
  const { documents } = compose();
  expect(await documents.letterheadSpace()).toBe('print');
  await documents.setLetterheadSpace('blank');
  expect(await documents.letterheadSpace()).toBe('blank');
  // A stored value that is neither `print` nor `blank` counts as `print`.
  setLocalState(lab.store.db, 'letterhead_space', 'half');
  expect(await documents.letterheadSpace()).toBe('print');
});

test('catalog reviews are counted, and count as 0 if the stored catalog can’t be read', async () => {
  const core = compose();
  saveCatalog(lab.store.db, { ...small.catalog, revision: '2', pendingCatalogTestUpdateReviews: 4 });
  expect(await core.pendingCatalogTestUpdateReviewCount()).toBe(4);
  // This catalog lacks everything but its revision, so it can't be read. The count was 4 just
  // before, so the 0 isn't simply a starting value, and the call must not throw.
  saveCatalog(lab.store.db, { revision: '3' });
  expect(await core.pendingCatalogTestUpdateReviewCount()).toBe(0);
});

describe('calls to the lab’s server', () => {
  const person = { staffId: ASHA, name: 'Asha', permissions: [], labs: [], labId: LAB, actingLabId: LAB } as const;
  const profile = {
    ...person,
    labs: [],
    permissions: [],
    offlineDays: 7,
    lockMinutes: 5,
    serverTime: '2025-03-10T04:30:00.000Z',
    companyAdmin: false,
  };
  const auth = {
    login: async () => ({ status: 'ok', token: 'session', profile }) as const,
    changePassword: unreachable,
    pickLab: unreachable,
    logout: async () => {},
  };
  // Returns the password unchanged and accepts any password, so the tests below depend on the
  // session and not on real hashing.
  const hasher = { hash: async (secret: string) => secret, verify: async () => true };

  test('need a logged-in user and a server', async () => {
    const call = vi.fn();
    const core = compose({ auth, hasher });
    // Both the login and the server are missing here, and the missing login is reported first.
    // After the login, the same call fails with OFFLINE. The callback must not run in either case.
    await expect(core.admin(call)).rejects.toMatchObject({ code: 'NOT_LOGGED_IN' });
    await core.session.login('asha', 'secret');
    await expect(core.admin(call)).rejects.toMatchObject({ code: 'OFFLINE' });
    await expect(core.listAudit({})).rejects.toMatchObject({ code: 'OFFLINE' });
    expect(call).not.toHaveBeenCalled();
  });

  // Errors of the first two classes keep their own code. An unexpected error, such as the
  // TypeError of a failed fetch, becomes OFFLINE.
  test.each([
    [new DomainError('LAST_ADMIN', 'x'), 'LAST_ADMIN'],
    [new AccessError('TOO_MANY_ATTEMPTS'), 'TOO_MANY_ATTEMPTS'],
    [new TypeError('fetch failed for token session'), 'OFFLINE'],
  ])('that fail with %o are reported as %s', async (failure, code) => {
    // The rejected promise is made when `list` is called. If it were made earlier, it would count
    // as an unhandled rejection before anyone waits for it.
    const list = vi.fn(async () => Promise.reject(failure));
    const core = compose({ auth, hasher, auditServer: { list } });
    await core.session.login('asha', 'secret');
    await expect(core.listAudit({ limit: 5 })).rejects.toMatchObject({ code });
    expect(list).toHaveBeenCalledWith('session', { limit: 5 });
  });

  // The codes for login, blocking, upgrade and server errors stay distinct, because the server did
  // answer. A timeout and an unexpected error both become OFFLINE. The wrapper is tested on its
  // own here, without a core.
  test.each([
    [new AccessError('NOT_LOGGED_IN'), 'NOT_LOGGED_IN'],
    [new LabComputerBlockedError('LAB_COMPUTER_RETIRED'), 'LAB_COMPUTER_RETIRED'],
    [new UpgradeRequiredError(), 'UPGRADE_REQUIRED'],
    [new TransportError('SERVER_ERROR'), 'SERVER_ERROR'],
    [new TransportError('TIMEOUT'), 'OFFLINE'],
    [new TypeError('x'), 'OFFLINE'],
  ])('about a patient in conflict that fail with %o are reported as %s', async (failure, code) => {
    const server = withSafeFetchCurrentErrors({ fetchCurrent: () => Promise.reject(failure), resolve: unreachable });
    await expect(server.fetchCurrent('patient')).rejects.toMatchObject({ code });
  });
});

describe('an activation', () => {
  test('is stored permanently and starts the sync', async () => {
    const core = compose({ identityOverride: null });
    const start = vi.spyOn(core.sync, 'start');
    expect(core.identity()).toBeNull();
    await core.activate(IDENTITY);
    expect(core.identity()).toEqual(IDENTITY);
    expect(start).toHaveBeenCalledOnce();
    await expect(core.activate({ ...IDENTITY, labComputerId: randomUUID() })).rejects.toThrow();
    // The refused second activation must not change anything. The first core still has its
    // identity, and a new core without an override reads the same one from the store.
    expect([core.identity(), compose({ identityOverride: null }).identity()]).toEqual([IDENTITY, IDENTITY]);
  });

  test('while the application closes is stored but starts no sync', async () => {
    const core = compose({ identityOverride: null });
    const start = vi.spyOn(core.sync, 'start');
    // The activation is deliberately not awaited, so that `close` begins while it is still in
    // progress. Awaiting it here would start the sync and miss the case.
    const activated = core.activate(IDENTITY);
    const closed = core.close();
    await activated;
    expect(core.identity()).toEqual(IDENTITY);
    expect(start).not.toHaveBeenCalled();
    await closed;
    await expect(core.activate(IDENTITY)).rejects.toThrow('The core is closed');
  });
});

test('closing waits for work in progress, but not for a server that doesn’t respond', async () => {
  // Neither server call ever settles, so only the limit of 50 ms can end the wait for the sync.
  const core = compose({
    transport: { push: () => new Promise(() => {}), start: () => new Promise(() => {}) },
    syncCloseTimeoutMs: 50,
  });
  core.sync.start();
  let done = false;
  // This local work takes 100 ms, longer than the limit for the sync. `done` is true at the end
  // only if closing waits for the work in full, and the database must be closed only after that.
  void lab.store.unitOfWork.run(async () => {
    await new Promise(resolve => setTimeout(resolve, 100));
    done = true;
  });
  await core.close();
  expect([done, lab.store.db.open]).toEqual([true, false]);
});

test('opening the database is retried while another program has it or its key locked', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-core-'));
  // The same key serves all attempts. The second attempt already creates the encrypted file, so a
  // new key on the third couldn't open it.
  const key = randomBytes(32);
  const failure = (code: string) => Object.assign(new Error(), { code });
  const getKey = vi
    .fn(() => key)
    .mockImplementationOnce(() => {
      throw new Error('The key is unreadable', { cause: failure('EBUSY') });
    });
  const now = vi.fn(lab.clock.now).mockImplementationOnce(() => {
    throw failure('SQLITE_READONLY'); // like the first write to a database that was opened read-only
  });
  const core = createDesktopCore({
    dbPath: join(folder, 'lab.sqlite'),
    keys: { getKey },
    clock: { now },
    ids: lab.ids,
    appVersion: '1.0.0',
    transport: noServer,
  });
  await core.close();
  // The first attempt fails on the locked key, the second gets the key but fails at the first
  // reading of the clock, and the third succeeds. That makes three calls of `getKey`.
  expect(getKey).toHaveBeenCalledTimes(3);
  rmSync(folder, { recursive: true });
});

test('if the core can’t be built, the opened database is closed', () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-core-'));
  // The database is opened without this clock, so the error comes up only afterwards, while the
  // core is being built on the open connection.
  const clock = {
    now(): Date {
      throw new Error('no time');
    },
  };
  const dbPath = join(folder, 'lab.sqlite');
  const key = randomBytes(32);
  expect(() =>
    createDesktopCore({ dbPath, keys: { getKey: () => key }, clock, ids: lab.ids, appVersion: '1.0.0', transport: noServer }),
  ).toThrow('no time');
  // The database file shows that the opening had succeeded. SQLite removes the `-wal` file when
  // the last connection closes, so its absence shows that the connection wasn't left open.
  expect([existsSync(dbPath), existsSync(`${dbPath}-wal`)]).toEqual([true, false]);
  rmSync(folder, { recursive: true });
});
