// What people do at a lab's computer, through the commands that the window uses, with the sync client behind them.
import { randomUUID } from 'node:crypto';
import {
  ApproveTests,
  CancelPatientInvoice,
  type Clock,
  CollectSamples,
  type ConflictItem,
  type CounterDeps,
  type FinanceContext,
  financeUseCases,
  type Ids,
  type LabContext,
  openPatientOrderStep,
  PlacePatientInvoice,
  ReadTest,
  RegisterPatient,
  ResolveConflict,
  ReviseLabTest,
  SaveResults,
  SettleFlag,
  SubmitTests,
  SyncClient,
  type SyncClientOptions,
  TakePatientPayment,
  type UnitOfWork,
  UpdatePatientDetails,
} from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { directoryLimits } from '../../repositories/directory.ts';
import { SqliteFlags } from '../../repositories/flags.ts';
import type { LabComputerIdentity } from '../../repositories/lab-computer.ts';
import {
  counterInvoicingSetup,
  readLocalCatalog,
  readLocalInvoicingSetup,
  readLocalReportSetup,
} from '../../repositories/snapshots.ts';
import type { makeStores } from '../../repositories/stores.ts';
import { SqliteSyncStore } from '../../repositories/sync-store.ts';
import { financeUnitOfWork, flagUnitOfWork } from '../../repositories/transaction-queue.ts';
import { HttpAuthGateway } from '../http-auth-gateway.ts';
import { HttpSyncTransport, type HttpSyncTransportOptions } from '../http-sync-transport.ts';

/**
 * Both sync stores below are created with this version, the client's and the one for settling
 * conflicts.
 */
export const APP_VERSION = '1.0.0';
const TIME_ZONE = 'Asia/Kolkata';
/** What the office's and the flags' commands check themselves. */
const PERMISSIONS = ['voucher-entries.manage', 'cash-drawers.count', 'patient-invoices.manage', 'lab-test-results.approve'];

/**
 * The first four fields are required. `sync` and `http` are spread last over the defaults, so a
 * test can replace any single option of the client or the transport.
 */
export interface Workplace {
  db: Database;
  stores: ReturnType<typeof makeStores>;
  identity: LabComputerIdentity;
  baseUrl: string;
  ids?: Ids;
  clock?: Clock;
  sync?: Partial<SyncClientOptions>;
  http?: Partial<HttpSyncTransportOptions>;
}

/**
 * Connects the commands to one database and one sync client. A command that writes runs in a unit
 * of work that notifies the client afterwards, so the tests needn't ask for a sync themselves.
 * Without `ids` and `clock`, ids are random and the time is the real one.
 */
export function openWorkplace({
  db,
  stores,
  identity,
  baseUrl,
  ids = { next: randomUUID },
  clock = { now: () => new Date() },
  sync,
  http,
}: Workplace) {
  const { labComputerToken } = identity;
  // The client's own store uses the plain unit of work, so what the client writes doesn't ask for
  // another sync. `conflicts` creates a second store on `uow`, because what a person settles there
  // has to be sent.
  const syncStore = new SqliteSyncStore(db, stores.unitOfWork, clock, APP_VERSION);
  const transport = new HttpSyncTransport({ baseUrl, getToken: () => labComputerToken, ...http });
  const problems: string[] = [];
  const client = new SyncClient({
    store: syncStore,
    transport,
    clock,
    audit: stores.auditOutbox,
    // The codes are collected in `problems`, which is returned, so a test can check them. If
    // `sync` brings its own `onProblem`, that one replaces this and the list stays empty.
    onProblem: code => problems.push(code),
    ...sync,
  });

  /** Asks for a sync after each command. */
  const uow: UnitOfWork = {
    // The client is notified only once the work has succeeded. If the work throws, the error goes
    // to the caller and no sync is asked for.
    async run(work) {
      const result = await stores.unitOfWork.run(work);
      client.notifyLocalChange();
      return result;
    },
  };
  const { queued } = stores;
  const reportSetup = { current: () => queued(() => readLocalReportSetup(db)) };
  const counter: CounterDeps = {
    uow,
    clock,
    ids,
    setup: {
      current: () =>
        queued(() => {
          // If no setup is stored yet, the empty value is passed on as it is, and
          // `counterInvoicingSetup` isn't called.
          const held = readLocalInvoicingSetup(db);
          return held && counterInvoicingSetup(held);
        }),
    },
    catalog: { current: () => queued(() => readLocalCatalog(db)) },
    openPatientOrder: openPatientOrderStep({ current: () => readLocalReportSetup(db) }),
  };
  const patients = { uow, clock, ids, timeZone: async () => TIME_ZONE };
  const update = new UpdatePatientDetails(patients);
  // `confirm` agrees at once, so no command of the bench waits for a person to confirm it.
  const bench = { uow, clock, ids, reportSetup, sensitive: { confirm: async () => true } };

  // Finance gets the setup as it was read, whereas the counter gets it converted by
  // `counterInvoicingSetup`.
  const finance = financeUseCases({
    uow: financeUnitOfWork(stores.unitOfWork, stores.finance, () => client.notifyLocalChange()),
    clock,
    ids,
    setup: { current: () => queued(() => readLocalInvoicingSetup(db)) },
  });

  const flags = flagUnitOfWork(stores.unitOfWork, new SqliteFlags(db), () => client.notifyLocalChange());

  const gateway = new HttpAuthGateway({
    baseUrl,
    // The global `fetch` is looked up at each call, so one that a test puts in place later is used
    // too.
    fetch: (url, init) => fetch(url, init),
    getLabComputerToken: () => labComputerToken,
  });

  // `readTest` is the one command here on the plain unit of work, because reading leaves nothing
  // to send.
  return {
    /** What further commands of the counter and the bench run on. */
    deps: { ...counter, ...bench },
    syncStore,
    transport,
    client,
    problems,
    gateway,
    register: new RegisterPatient(patients),
    update,
    place: new PlacePatientInvoice(counter),
    takePayment: new TakePatientPayment(counter),
    cancel: new CancelPatientInvoice(counter),
    finance,
    settleFlag: new SettleFlag({ uow: flags, clock, ids }),
    collect: new CollectSamples(bench),
    save: new SaveResults(bench),
    submit: new SubmitTests(bench),
    approve: new ApproveTests(bench),
    revise: new ReviseLabTest(bench),
    readTest: new ReadTest({ uow: stores.unitOfWork }),

    // Makes the context in which a person gives a command. Someone for whom the directory has no
    // limits gets 0 for both discounts and refunds. The permissions are the same for every actor.
    as: (actorId: string): LabContext & FinanceContext => ({
      labId: identity.labId,
      labComputerId: identity.labComputerId,
      actorId,
      ...(directoryLimits(db, actorId) ?? { discountLimitBp: 0, refundLimitPaise: 0 }),
      timeZone: TIME_ZONE,
      sloAtRiskPercent: 80,
      permissions: PERMISSIONS,
    }),

    /** The conflicts as a person sees and settles them whom this gives a login. */
    conflicts: (login: () => Promise<string>) =>
      new ResolveConflict({
        store: new SqliteSyncStore(db, uow, clock, APP_VERSION),
        server: {
          fetchCurrent: patientId => transport.fetchPatient(patientId),
          resolve: (...settled) => gateway.resolveConflict(...settled),
        },
        // Logs in anew for each call. If the login fails, `call` isn't run.
        authenticated: async call => call(await login()),
        update,
        clock,
        ids,
      }),
  };
}

/**
 * Only the presence of the key counts, not its value.
 */
export const isPatientChange = (item: ConflictItem) => 'patientName' in item;
