// A lab's computer for tests: enrolled with the lab server, on a store of its own.
import { randomUUID } from 'node:crypto';
import { activateResponseSchema } from '@orvane/contracts';
import { activationCode } from '../../../../dev/lab-server/src/demo/index.ts';
import type { LabServer } from '../../../../dev/lab-server/src/index.ts';
import { openTestStore } from '../../db/testing.ts';
import type { LabComputerIdentity } from '../../repositories/lab-computer.ts';
import { openWorkplace, type Workplace } from './workplace.ts';

/** Enrols a computer with the lab server; one with an invoice code is a counter. */
export async function enrol({ url, lab }: LabServer, name: string, invoiceCode: string | null): Promise<LabComputerIdentity> {
  const code = randomUUID().toUpperCase();
  lab.set('activationCodes', [activationCode(code, invoiceCode, new Date(Date.now() + 60_000).toISOString())]);
  const answer = await fetch(`${url}/lab-computers/activate`, { method: 'POST', body: JSON.stringify({ code, name }) });
  return activateResponseSchema.parse(await answer.json());
}

export type TestComputer = Awaited<ReturnType<typeof openComputer>>;

/** A new computer of the lab, with an empty store. */
export async function openComputer(server: LabServer, options: Pick<Workplace, 'ids' | 'sync' | 'http'> = {}) {
  const identity = await enrol(server, 'Counter', 'A');
  const store = openTestStore();
  return { identity, store, ...openWorkplace({ db: store.db, stores: store, identity, baseUrl: server.url, ...options }) };
}
