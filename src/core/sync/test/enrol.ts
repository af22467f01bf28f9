// Sets up a simulated lab computer for automated tests. The computer is activated at the simulated lab server and has its own
// database.
import { createHash, randomUUID } from 'node:crypto';
import type { FinanceContext, LabContext, SecretHasher } from '@orvane/application';
import { activateResponseSchema } from '@orvane/contracts';
import { activationCode } from '../../../../dev/lab-server/src/demo/index.ts';
import type { LabServer } from '../../../../dev/lab-server/src/index.ts';
import { openTestStore } from '../../db/testing.ts';
import { type CompositionOptions, composeCore, type DesktopCore } from '../../desktop-core.ts';
import type { LabComputerIdentity } from '../../repositories/lab-computer.ts';
import type { Stores } from '../../repositories/stores.ts';
import { SqliteSyncStore } from '../../repositories/sync-store.ts';
import { fetchWithLimits, withAppVersion } from '../http.ts';
import { type LabServerOptions, labServerClients } from '../server-clients.ts';

export const APP_VERSION = '1.0.0';

/** Activates a computer at the lab server. If it gets a code for its invoice numbers, it becomes a front-desk computer. */
export async function enrol({ url, lab }: LabServer, name: string, invoiceCode: string | null): Promise<LabComputerIdentity> {
  const code = randomUUID().toUpperCase();
  lab.set('activationCodes', [activationCode(code, invoiceCode, new Date(Date.parse(lab.now()) + 60_000).toISOString())]);
  const answer = await fetch(`${url}/lab-computers/activate`, { method: 'POST', body: JSON.stringify({ code, name }) });
  return activateResponseSchema.parse(await answer.json());
}

/**
 * A quick replacement for the real password hashing in automated tests. The real hashing takes a third of a second for each
 * password.
 */
export const QUICK_HASHER: SecretHasher = {
  hash: async secret => createHash('sha256').update(secret).digest('hex'),
  verify: async (secret, stored) => (await QUICK_HASHER.hash(secret)) === stored,
};

export interface ComputerOptions
  extends Partial<Pick<CompositionOptions, 'clock' | 'ids' | 'scheduler'>>,
    Partial<Pick<LabServerOptions, 'fetch' | 'sync'>> {}

/** Parts of a simulated lab computer that only automated tests use. */
interface Inside {
  enrolled: LabComputerIdentity;
  transport: ReturnType<typeof labServerClients>['transport'];
  syncStore: SqliteSyncStore;
  /** The codes of the problems that the sync reported. */
  problems: string[];
  /** Creates the context of a request made by this person. */
  as(actorId: string): Promise<LabContext & FinanceContext>;
}

/** Creates the application's real core on the database of an automated test. The sync isn't started. */
export function composeComputer(
  stores: Stores,
  identity: LabComputerIdentity,
  baseUrl: string,
  {
    clock = { now: () => new Date() },
    ids = { next: randomUUID },
    scheduler,
    fetch: send = fetchWithLimits,
    ...http
  }: ComputerOptions = {},
): DesktopCore & Inside {
  if (!stores.labComputer.load()) stores.labComputer.save(identity);
  const problems: string[] = [];
  const clients = labServerClients({
    baseUrl,
    fetch: withAppVersion(send, APP_VERSION),
    getLabComputerToken: () => identity.labComputerToken,
    ...http,
  });
  const core = composeCore(stores, {
    clock,
    ids,
    appVersion: APP_VERSION,
    hasher: QUICK_HASHER,
    onSyncProblem: code => problems.push(code),
    ...(scheduler && { scheduler }),
    ...clients,
  });
  const { labId, labComputerId } = identity;
  return {
    ...core,
    enrolled: identity,
    transport: clients.transport,
    syncStore: new SqliteSyncStore(stores.db, stores.unitOfWork, clock, APP_VERSION),
    problems,
    async as(actorId) {
      const permissions = stores.logins.directoryPerson(actorId)?.permissions ?? [];
      return { ...(await core.lab.context({ labId, labComputerId, actorId })), permissions };
    },
  };
}

export type TestComputer = Awaited<ReturnType<typeof setUpTestComputer>>;

/** Activates a simulated lab computer at the test server. The computer gets an empty database. */
export async function setUpTestComputer(server: LabServer, options?: ComputerOptions) {
  const identity = await enrol(server, 'Counter', 'A');
  const store = openTestStore();
  const computer = composeComputer(store, identity, server.url, options);
  return {
    ...computer,
    store,
    async close() {
      await computer.close();
      store.close();
    },
  };
}
