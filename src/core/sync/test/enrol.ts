// A lab's computer for tests: enrolled with the lab server, with the real store and the sync client between the two.
import { randomUUID } from 'node:crypto';
import { SyncClient, type SyncClientOptions } from '@orvane/application';
import { activateResponseSchema } from '@orvane/contracts';
import { activationCode } from '../../../../dev/lab-server/src/demo/index.ts';
import type { LabServer } from '../../../../dev/lab-server/src/index.ts';
import { openTestStore } from '../../db/testing.ts';
import type { LabComputerIdentity } from '../../repositories/lab-computer.ts';
import { SqliteSyncStore } from '../../repositories/sync-store.ts';
import { HttpSyncTransport, type HttpSyncTransportOptions } from '../http-sync-transport.ts';

export const APP_VERSION = '1.0.0';

/** Enrols a computer with the lab server; one with an invoice code is a counter. */
export async function enrol({ url, lab }: LabServer, name: string, invoiceCode: string | null): Promise<LabComputerIdentity> {
  const code = randomUUID().toUpperCase();
  lab.set('activationCodes', [activationCode(code, invoiceCode, new Date(Date.now() + 60_000).toISOString())]);
  const answer = await fetch(`${url}/lab-computers/activate`, { method: 'POST', body: JSON.stringify({ code, name }) });
  return activateResponseSchema.parse(await answer.json());
}

export type TestComputer = Awaited<ReturnType<typeof openComputer>>;

/** A new computer of the lab, with an empty store. */
export async function openComputer(
  server: LabServer,
  sync: Partial<SyncClientOptions> = {},
  http: Partial<HttpSyncTransportOptions> = {},
) {
  const identity = await enrol(server, 'Counter', 'A');
  const store = openTestStore();
  const clock = { now: () => new Date() };
  const syncStore = new SqliteSyncStore(store.db, store.unitOfWork, clock, APP_VERSION);
  const transport = new HttpSyncTransport({ baseUrl: server.url, getToken: () => identity.labComputerToken, ...http });
  const problems: string[] = [];
  const client = new SyncClient({
    store: syncStore,
    transport,
    clock,
    audit: store.auditOutbox,
    onProblem: code => problems.push(code),
    ...sync,
  });
  return { identity, store, syncStore, transport, client, problems };
}
