// Creates the back end's core: the encrypted database, its transaction queue, and everything that uses them.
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
import { createRequestContexts } from './create-request-contexts.ts';
import { retryWhileLocked } from './db/held-files.ts';
import type { KeyProvider } from './db/key-file.ts';
import { openEncryptedDatabase } from './db/open.ts';
import { type DocumentsCore, documentsCore } from './documents-core.ts';
import { type FinanceCore, financeCore } from './finance-core.ts';
import { type FlagsCore, flagsCore } from './flags-core.ts';
import { type HomeCore, homeCore } from './home-core.ts';
import { type LabCore, labCore } from './lab-core.ts';
import { queuedSetupReaders } from './queued-setup-readers.ts';
import { REMOVAL_EVERY_MS } from './repositories/holding.ts';
import type { LabComputerIdentity } from './repositories/lab-computer.ts';
import { getLocalState, SET_UP_KEY } from './repositories/local-state.ts';
import { makeStores, type Stores } from './repositories/stores.ts';
import { SqliteSyncStore } from './repositories/sync-store.ts';
import { queuedPatientList } from './repositories/transaction-queue.ts';
import { type AuditServer, NO_CONFLICT_SERVER, NO_SERVER, withLogin, withSafeFetchCurrentErrors } from './server-calls.ts';
import type { HttpAdminServer } from './sync/http-admin-server.ts';
import { waitAtMost } from './wait-at-most.ts';

const SYNC_CLOSE_TIMEOUT_MS = 5000;

export interface CompositionOptions {
  clock: Clock;
  ids: Ids;
  appVersion: string;
  transport: SyncTransport;
  /** Replaces the stored identity of this computer, for development. */
  identityOverride?: LabComputerIdentity | null;
  /**
   * `auth`, `conflictServer`, `auditServer` and `adminServer` send requests to the lab's server. If one of them is missing, its
   * requests fail with `OFFLINE`.
   */
  auth?: AuthGateway;
  conflictServer?: ConflictServer;
  auditServer?: AuditServer;
  adminServer?: HttpAdminServer;
  hasher?: SecretHasher;
  delay?: (ms: number) => Promise<void>;
  /** The timers that start the next sync. Automated tests can replace them. */
  scheduler?: Scheduler;
  /** Called once for each sync problem, when the problem begins. */
  onSyncProblem?: (code: string) => void;
  onAuditProblem?: (code: string, count?: number) => void;
  /** The longest time, in milliseconds, that closing waits for a running sync. */
  syncCloseTimeoutMs?: number;
  assetWaitMs?: number;
}

export interface CoreOptions extends CompositionOptions {
  dbPath: string;
  keys: KeyProvider;
}

/** The functions of the back end that handle the window's requests. */
export interface DesktopCore {
  /** Manages who is using this computer, and their login at the lab's server. */
  readonly session: SessionManager;
  readonly conflicts: ResolveConflict;
  /** Reads a page of the server's audit log as the logged-in user. */
  listAudit(query: Partial<AuditQuery>): Promise<AuditPage>;
  /**
   * Calls the lab's server as the logged-in user. Do nothing else inside `call`, because every error except a refusal by the
   * server is reported as a lost connection.
   */
  admin<Answer>(call: (server: HttpAdminServer, token: string) => Promise<Answer>): Promise<Answer>;
  readonly registerPatient: RegisterPatient;
  readonly updatePatientDetails: UpdatePatientDetails;
  readonly sync: SyncClient;
  /**
   * The sync's status for the screens. Refused changes of patients count as conflicts, because users resolve both on the same
   * screen.
   */
  syncStatus(): Promise<SyncStatus>;
  readonly listPatients: ListPatients;
  /** The changes that the server doesn't have yet, in the order they were made. */
  pendingChanges(): Promise<ChangeEntry[]>;
  /** How many updates of the master catalog the lab still has to review. */
  pendingCatalogTestUpdateReviewCount(): Promise<number>;
  readonly invoicing: CounterCore;
  readonly lab: LabCore;
  readonly home: HomeCore;
  readonly finance: FinanceCore;
  readonly documents: DocumentsCore;
  readonly flags: FlagsCore;
  newId(): string;
  /** The ids of this computer and its lab, or null until the computer is activated. */
  identity(): LabComputerIdentity | null;
  /**
   * Stores the identity that the server gave this computer, and starts the sync. Fails if the computer already has an identity.
   */
  activate(identity: LabComputerIdentity): Promise<void>;
  /** Waits for running work and closes the database. */
  close(): Promise<void>;
}

export function createDesktopCore({ dbPath, keys, ...options }: CoreOptions): DesktopCore {
  return retryWhileLocked(() => {
    const db = openEncryptedDatabase(dbPath, keys);
    try {
      // If the file is locked, SQLite sometimes opens it for reading only. Then the first write in `composeCore` fails, and
      // `retryWhileLocked` tries again.
      return composeCore(makeStores(db), options);
    } catch (error) {
      db.close();
      throw error;
    }
  });
}

/** Builds the back end on a database that is already open. The caller must start the sync. */
export function composeCore(stores: Stores, options: CompositionOptions): DesktopCore {
  const { db, unitOfWork, queued } = stores;
  const { clock, ids, appVersion, transport, onSyncProblem, onAuditProblem } = options;
  let identity = options.identityOverride ?? stores.labComputer.load();
  let closed = false;

  const syncStore = new SqliteSyncStore(db, unitOfWork, clock, appVersion);
  // This call opens its own transaction, so it must come before anything uses the transaction queue.
  syncStore.reopenTurnedAway(appVersion);
  const removeOld = () => {
    const { holding } = stores;
    const removed = queued(() => {
      // Nothing is removed until all of the lab's records have been copied from the server to this computer. Before that, this
      // computer doesn't know which work is finished, or for how long the lab keeps it.
      if (getLocalState(db, SET_UP_KEY) !== null) holding.removeOld(holding.surelyNow(clock.now()));
    });
    removed.catch(() => {}); // the removal is tried again a day later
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

  const contexts = createRequestContexts(db, queued);
  const parts: CoreParts = { stores, writers, clock, ids, held: queuedSetupReaders(db, queued), contexts, sync };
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
      server: withSafeFetchCurrentErrors(options.conflictServer ?? NO_CONFLICT_SERVER),
      async authenticated(actorId, call) {
        // The server records the change under the name of the logged-in user. Therefore, the user who made the request must still
        // be logged in.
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
      await waitAtMost(sync.settled(), options.syncCloseTimeoutMs ?? SYNC_CLOSE_TIMEOUT_MS);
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

/**
 * `settle` stores a user's decision about a conflict. Only `settle` changes records, so only `settle` uses the store that starts
 * a sync after each change.
 */
const conflictStore = (reading: ConflictStore, settling: ConflictStore): ConflictStore => ({
  flagged: () => reading.flagged(),
  cursor: () => reading.cursor(),
  check: plan => reading.check(plan),
  settle: (plan, followUp) => settling.settle(plan, followUp),
});
