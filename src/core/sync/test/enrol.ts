// A lab's computer for tests: enrolled with the lab server, on a store of its own.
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
import { boundedFetch, withAppVersion } from '../http.ts';
import { type LabServerOptions, labServerClients } from '../server-clients.ts';

export const APP_VERSION = '1.0.0';

/** Enrols a computer with the lab server; one with an invoice code is a counter. */
export async function enrol({ url, lab }: LabServer, name: string, invoiceCode: string | null): Promise<LabComputerIdentity> {
  const code = randomUUID().toUpperCase();
  lab.set('activationCodes', [activationCode(code, invoiceCode, new Date(Date.parse(lab.now()) + 60_000).toISOString())]);
  const answer = await fetch(`${url}/lab-computers/activate`, { method: 'POST', body: JSON.stringify({ code, name }) });
  return activateResponseSchema.parse(await answer.json());
}

/** The real one takes a third of a second for each password. */
export const QUICK_HASHER: SecretHasher = {
  hash: async secret => createHash('sha256').update(secret).digest('hex'),
  verify: async (secret, stored) => (await QUICK_HASHER.hash(secret)) === stored,
};

export interface ComputerOptions
  extends Partial<Pick<CompositionOptions, 'clock' | 'ids' | 'scheduler'>>,
    Partial<Pick<LabServerOptions, 'fetch' | 'sync'>> {}

/** What a test needs beside the computer's core. */
interface Inside {
  enrolled: LabComputerIdentity;
  transport: ReturnType<typeof labServerClients>['transport'];
  syncStore: SqliteSyncStore;
  /** What the sync met, in its codes. */
  problems: string[];
  /** The context of a request that a person makes here. */
  as(actorId: string): Promise<LabContext & FinanceContext>;
}

/** The application's own core on a store that the test can look into. Its sync is not started. */
export function composeComputer(
  stores: Stores,
  identity: LabComputerIdentity,
  baseUrl: string,
  {
    clock = { now: () => new Date() },
    ids = { next: randomUUID },
    scheduler,
    fetch: send = boundedFetch,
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

export type TestComputer = Awaited<ReturnType<typeof openComputer>>;

/** A new computer of the lab, with an empty store. */
export async function openComputer(server: LabServer, options?: ComputerOptions) {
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
