// Starts the application's back end for automated tests. There is no window, so the tests send the window's requests.
import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Answer } from '@orvane/requests';
import { activationCode, DEMO_PASSWORD, demoSetup } from '../../../../dev/lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../../../../dev/lab-server/src/index.ts';
import { createBridge } from '../../../bridge/bridge.ts';
import { QUICK_HASHER } from '../../../core/sync/test/enrol.ts';
import { bootstrap } from '../../bootstrap.ts';
import type { DocumentOutput } from '../../pdf/index.ts';
import { createIpcHandlers } from '../index.ts';

/** A fake secure storage that "encrypts" a text by reversing it. */
const safeStorage = {
  isEncryptionAvailable: () => true,
  getSelectedStorageBackend: () => 'test',
  encryptString: (text: string) => Buffer.from([...text].reverse().join('')),
  decryptString: (sealed: Buffer) => [...sealed.toString()].reverse().join(''),
};

export type TestBackEnd = Awaited<ReturnType<typeof openBackEnd>>;

type Documents = DocumentOutput | null | Promise<DocumentOutput>;

export async function openBackEnd(documents: Documents = null) {
  const server = await startLabServer({ file: null, setup: demoSetup });
  const backEnd = startLabComputerBackEnd(server, documents);
  return {
    ...backEnd,
    async close() {
      await backEnd.close();
      await server.close();
    },
  };
}

/** Starts a lab computer's back end for an automated test. Several computers can use the same `server`. */
export function startLabComputerBackEnd(server: LabServer, documents: Documents = null) {
  const userDataDir = mkdtempSync(join(tmpdir(), 'orvane-requests-'));
  const logged: string[] = [];
  const log = { info() {}, warn() {}, error: (line: string) => void logged.push(line) };
  const started = bootstrap({
    userDataDir,
    isPackaged: false,
    env: { ORVANE_SERVER_URL: server.url },
    safeStorage,
    log,
    appVersion: '1.0.0',
    hasher: QUICK_HASHER,
  });
  const { runtime } = started;
  if (!runtime) throw new Error(`The back end did not start: ${started.startup.status}`);
  const handlers = createIpcHandlers({
    ...started,
    log,
    about: { appVersion: '1.0.0', computerName: 'Counter' },
    documents: Promise.resolve(documents),
    updates: null,
  });
  const ask = async (channel: string, payload?: unknown): Promise<Answer> => {
    const answer = await handlers[channel]?.(payload);
    if (!answer) throw new Error(`Nobody answers ${channel}`);
    return JSON.parse(JSON.stringify(answer));
  };
  const api = createBridge(ask);

  return {
    server,
    core: runtime.core,
    handlers,
    ask,
    api,
    /** The lines of the error log. Expected errors, such as a missing permission, aren't logged. */
    logged,
    /** Activates this computer for the front desk, and waits until the lab's records are copied. */
    async activate(invoiceCode: string | null = 'T1') {
      const code = randomUUID().toUpperCase();
      server.lab.set('activationCodes', [activationCode(code, invoiceCode, new Date(Date.now() + 60_000).toISOString())]);
      await api.activate(code, 'Test counter');
      await api.syncNow();
    },
    login: (username: string) => api.login(username, DEMO_PASSWORD),
    async close() {
      await runtime.core.close();
      rmSync(userDataDir, { recursive: true });
    },
  };
}
