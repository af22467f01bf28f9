// The back end's composition: one encrypted database, the queue before it, and everything that works on them. It knows no
// desktop: paths, keys, the clock and the server's clients come from outside.
import { setTimeout as wait } from 'node:timers/promises';
import {
  AccessError,
  type AuthGateway,
  type Clock,
  type ConflictServer,
  type ConflictStore,
  type Ids,
  ListPatients,
  LocalAuditLog,
  RegisterPatient,
  ResolveConflict,
  type Scheduler,
  type SecretHasher,
  SessionManager,
  SyncClient,
  type SyncStatus,
  type SyncTransport,
  type UnitOfWork,
  UpdatePatientDetails,
} from '@orvane/application';
import { REAL_HASHER } from '@orvane/auth-node';
import type { AuditPage, AuditQuery, ChangeEntry } from '@orvane/contracts';
import type { CoreParts } from './core-parts.ts';
import { type CounterCore, counterCore } from './counter-core.ts';
import { openOnceFree } from './db/held-files.ts';
import type { KeyProvider } from './db/key-file.ts';
import { openEncryptedDatabase } from './db/open.ts';
import { type DocumentsCore, documentsCore } from './documents-core.ts';
import { type FinanceCore, financeCore } from './finance-core.ts';
import { type FlagsCore, flagsCore } from './flags-core.ts';
import { heldSetup } from './held-setup.ts';
import { type HomeCore, homeCore } from './home-core.ts';
import { inTime } from './in-time.ts';
import { type LabCore, labCore } from './lab-core.ts';
import { REMOVAL_EVERY_MS } from './repositories/holding.ts';
import type { LabComputerIdentity } from './repositories/lab-computer.ts';
import { getLocalState, SET_UP_KEY } from './repositories/local-state.ts';
import { makeStores, type Stores } from './repositories/stores.ts';
import { SqliteSyncStore } from './repositories/sync-store.ts';
import { queuedPatientList } from './repositories/transaction-queue.ts';
import { requestContexts } from './request-contexts.ts';
import { type AuditServer, NO_CONFLICT_SERVER, NO_SERVER, withLogin, withSafeFailures } from './server-calls.ts';
import type { HttpAdminServer } from './sync/http-admin-server.ts';

const SYNC_CLOSE_TIMEOUT_MS = 5000;

export interface CompositionOptions {
  clock: Clock;
  ids: Ids;
  appVersion: string;
  transport: SyncTransport;
  /** Used in place of the stored identity, in development. */
  identityOverride?: LabComputerIdentity | null;
  /** Without one, everything that needs this server is refused with `OFFLINE`. */
  auth?: AuthGateway;
  conflictServer?: ConflictServer;
  auditServer?: AuditServer;
  adminServer?: HttpAdminServer;
  hasher?: SecretHasher;
  delay?: (ms: number) => Promise<void>;
  /** The timers between the sync's passes. */
  scheduler?: Scheduler;
  /** Told each problem once, when it begins. */
  onSyncProblem?: (code: string) => void;
  onAuditProblem?: (code: string, count?: number) => void;
  /** The longest wait for a running sync pass at the end. */
  syncCloseTimeoutMs?: number;
  assetWaitMs?: number;
}

export interface CoreOptions extends CompositionOptions {
  dbPath: string;
  keys: KeyProvider;
}

/** Everything that the request handlers work on. */
export interface DesktopCore {
  /** Who uses the computer, and their login at the lab's server. */
  readonly session: SessionManager;
  readonly conflicts: ResolveConflict;
  /** The server's audit log, read with the person's login. */
  listAudit(query: Partial<AuditQuery>): Promise<AuditPage>;
  /**
   * Runs a call to the lab's server with the person's login. Keep all but that call outside it: whatever else fails in there
   * reads as a lost connection.
   */
  admin<Answer>(call: (server: HttpAdminServer, token: string) => Promise<Answer>): Promise<Answer>;
  readonly registerPatient: RegisterPatient;
  readonly updatePatientDetails: UpdatePatientDetails;
  readonly sync: SyncClient;
  /** The sync's status as people read it: a patient's change that the server refused is among those to review. */
  syncStatus(): Promise<SyncStatus>;
  readonly listPatients: ListPatients;
  /** The changes that the server does not have yet, in the order made. */
  pendingChanges(): Promise<ChangeEntry[]>;
  /** How many updates of the master catalog wait for the lab's review. */
  pendingCatalogTestUpdateReviewCount(): Promise<number>;
  readonly invoicing: CounterCore;
  readonly lab: LabCore;
  readonly home: HomeCore;
  readonly finance: FinanceCore;
  readonly documents: DocumentsCore;
  readonly flags: FlagsCore;
  newId(): string;
  /** Which computer of which lab this is; null until it is activated. */
  identity(): LabComputerIdentity | null;
  /** Keeps the identity that the server gave this computer, once for all, and starts the sync. */
  activate(identity: LabComputerIdentity): Promise<void>;
  /** Waits for the work under way and closes the database. */
  close(): Promise<void>;
}

export function createDesktopCore({ dbPath, keys, ...options }: CoreOptions): DesktopCore {
  return openOnceFree(() => {
    const db = openEncryptedDatabase(dbPath, keys);
    try {
      // Its first change is where a database shows that may only be read.
      return composeCore(makeStores(db), options);
    } catch (error) {
      db.close();
      throw error;
    }
  });
}

/** The core over a database that is open already. The caller starts the sync. */
export function composeCore(stores: Stores, options: CompositionOptions): DesktopCore {
  const { db, unitOfWork, queued } = stores;
  const { clock, ids, appVersion, transport, onSyncProblem, onAuditProblem } = options;
  let identity = options.identityOverride ?? stores.labComputer.load();
  let closed = false;

  const syncStore = new SqliteSyncStore(db, unitOfWork, clock, appVersion);
  // Before any run of the queue, since it opens a transaction of its own.
  syncStore.reopenTurnedAway(appVersion);
  const removeOld = () => {
    const { holding } = stores;
    const removed = queued(() => {
      // Of a lab half copied, neither its keep period nor what became of old work since is known here.
      if (getLocalState(db, SET_UP_KEY) !== null) holding.removeOld(holding.surelyNow(clock.now()));
    });
    removed.catch(() => {}); // tried again a day later
  };
  removeOld();
  const removal = setInterval(removeOld, REMOVAL_EVERY_MS).unref();

  const sync = new SyncClient({
    transport,
    store: syncStore,
    clock,
    audit: stores.auditOutbox,
    onAuditDropped: (reason, count) => onAuditProblem?.(`AUDIT_DROPPED_${reason}`, count),
    ...(onSyncProblem && { onProblem: onSyncProblem }),
    ...(options.scheduler && { scheduler: options.scheduler }),
  });
  const writers: UnitOfWork = {
    async run(work) {
      const result = await unitOfWork.run(work);
      sync.notifyLocalChange();
      return result;
    },
  };

  const contexts = requestContexts(db, queued);
  const parts: CoreParts = { stores, writers, clock, ids, held: heldSetup(db, queued), contexts, sync };
  const session = staffSession(stores, options);
  const invoicing = counterCore(parts);
  const lab = labCore(parts, session);
  const patients = { uow: writers, clock, ids, timeZone: contexts.timeZone };
  const updatePatientDetails = new UpdatePatientDetails(patients);
  const withAuditServer = withLogin(session, options.auditServer);

  return {
    session,
    conflicts: new ResolveConflict({
      store: conflictStore(syncStore, new SqliteSyncStore(db, writers, clock, appVersion)),
      server: withSafeFailures(options.conflictServer ?? NO_CONFLICT_SERVER),
      async authenticated(actorId, call) {
        // The server keeps it under the name of the login, and another person may have come since they asked.
        if (session.current()?.staffId !== actorId) throw new AccessError('NOT_LOGGED_IN');
        return session.authenticated(call);
      },
      update: updatePatientDetails,
      clock,
      ids,
    }),
    listAudit: query => withAuditServer((server, token) => server.list(token, query)),
    admin: withLogin(session, options.adminServer),
    registerPatient: new RegisterPatient(patients),
    updatePatientDetails,
    sync,
    async syncStatus() {
      const status = await sync.status();
      return status.refused > 0 ? { ...status, ...(await syncStore.leftToSettle()) } : status;
    },
    listPatients: new ListPatients({ patients: queuedPatientList(unitOfWork), clock, timeZone: contexts.timeZone }),
    pendingChanges: () => queued(() => stores.outbox.pending()),
    pendingCatalogTestUpdateReviewCount: async () => (await parts.held.catalog.current())?.pendingCatalogTestUpdateReviews ?? 0,
    invoicing,
    lab,
    home: homeCore(parts, invoicing),
    finance: financeCore(parts),
    documents: documentsCore(parts, transport, options.assetWaitMs),
    flags: flagsCore(parts),
    newId: () => ids.next(),
    identity: () => identity,

    async activate(given) {
      if (closed) throw new Error('The core is closed');
      await queued(() => stores.labComputer.save(given));
      identity = given;
      if (!closed) sync.start();
    },

    async close() {
      closed = true;
      clearInterval(removal);
      sync.stop();
      await inTime(sync.settled(), options.syncCloseTimeoutMs ?? SYNC_CLOSE_TIMEOUT_MS);
      await unitOfWork.idle();
      db.close();
    },
  };
}

function staffSession({ auditOutbox, logins }: Stores, options: CompositionOptions): SessionManager {
  const { clock, ids, onAuditProblem } = options;
  const audit = new LocalAuditLog({ outbox: auditOutbox, clock, ids, onProblem: code => onAuditProblem?.(code) });
  return new SessionManager({
    store: logins,
    gateway: options.auth ?? NO_SERVER,
    hasher: options.hasher ?? REAL_HASHER,
    clock,
    delay: options.delay ?? (ms => wait(ms)),
    audit: (action, actorId) => audit.record(action, actorId),
  });
}

/** Only a settlement changes something, so it alone runs on the queue that asks for a sync. */
const conflictStore = (reading: ConflictStore, settling: ConflictStore): ConflictStore => ({
  flagged: () => reading.flagged(),
  cursor: () => reading.cursor(),
  check: plan => reading.check(plan),
  settle: (plan, followUp) => settling.settle(plan, followUp),
});
