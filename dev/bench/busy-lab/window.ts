// Opens the application's real window for benchmarks, with two years of made-up data. The logged-in user has every permission.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { AccessError, type AuthGateway } from '@orvane/application';
import { ALL_PERMISSIONS } from '@orvane/domain';
import { openTestStore } from '../../../src/core/db/testing.ts';
import { composeCore } from '../../../src/core/desktop-core.ts';
import { makeStores } from '../../../src/core/repositories/stores.ts';
import { labServerClients } from '../../../src/core/sync/server-clients.ts';
import { uuidV7 } from '../../../src/core/uuid-v7.ts';
import { createIpcHandlers } from '../../../src/main/ipc/index.ts';
import { createConsoleLog } from '../../../src/main/log.ts';
import { startBrowser } from '../../../src/shell/browser.ts';
import { openMainWindow } from '../../../src/shell/main-window.ts';
import { buildApplication } from '../../build.ts';
import { driveWindow } from '../../driven-window.ts';
import { LIST_READING_CONTEXT, openBusyLab } from './index.ts';
import { COUNTER, LAB, staff } from './setup.ts';

const root = join(import.meta.dirname, '../../..');
const labs = [{ id: LAB, name: 'Busy lab' }];

/** Accepts every login, and gives the user the permissions of an administrator. */
const auth: AuthGateway = {
  login: async () => ({
    status: 'ok',
    token: 'token',
    profile: {
      staffId: staff(1),
      labId: LAB,
      name: 'Meera',
      permissions: [...ALL_PERMISSIONS],
      labs,
      actingLabId: LAB,
      offlineDays: 7,
      lockMinutes: 60,
      serverTime: LIST_READING_CONTEXT.now.toISOString(),
      companyAdmin: false,
    },
  }),
  pickLab: () => Promise.reject(new AccessError('OFFLINE')),
  changePassword: () => Promise.reject(new AccessError('OFFLINE')),
  logout: async () => {},
};

/**
 * Fake functions for benchmarks, which replace functions of the lab's server. Functions that aren't replaced fail, as if the
 * server can't be reached.
 */
type ServerAnswers = Partial<ReturnType<typeof labServerClients>['adminServer']>;

/**
 * Opens the application's window with the test data of a busy lab. Callers must undo their changes to this data, because other
 * measurements use it too.
 */
export async function openBusyWindow(serverAnswers: ServerAnswers = {}) {
  await buildApplication();
  const db = openBusyLab();
  // The made-up data of the busy lab must stay unchanged. So logins and the audit log are stored in a separate database, and old
  // records aren't removed.
  const own = openTestStore();
  const stores = makeStores(db);
  Object.assign(stores, { logins: own.logins, auditOutbox: own.auditOutbox });
  stores.holding.removeOld = () => ({ patientInvoices: 0, financeRecords: 0, vendorEntries: 0 });
  const identity = { labId: LAB, labName: 'Busy lab', labComputerId: COUNTER, labComputerToken: 'none' };
  const getLabComputerToken = () => identity.labComputerToken;
  const clients = labServerClients({ baseUrl: 'http://127.0.0.1:9', fetch, getLabComputerToken });
  Object.assign(clients.adminServer, serverAnswers);
  const core = composeCore(stores, {
    clock: { now: () => LIST_READING_CONTEXT.now },
    ids: { next: uuidV7 },
    appVersion: '1.0.0',
    identityOverride: identity,
    ...clients,
    auth,
  });
  const status = core.sync.status.bind(core.sync);
  // The data was made on this computer, so the window must not wait for a first sync.
  core.sync.status = async () => ({ ...(await status()), firstSync: null });
  const handlers = createIpcHandlers({
    startup: { status: 'ready' },
    runtime: { core, activate: () => Promise.reject(new Error('It is activated')) },
    log: createConsoleLog({ isPackaged: false }),
    about: { appVersion: '1.0.0', computerName: 'Counter' },
    documents: Promise.resolve(null),
    updates: null,
  });

  const profileFolder = mkdtempSync(join(tmpdir(), 'orvane-busy-'));
  const browser = await startBrowser({ profileFolder, width: 1320, height: 900, devTools: false, debugPort: '0' });
  const settings = { pageFolder: join(root, 'dist/window'), bridgeScript: readFileSync(join(root, 'dist/bridge.js'), 'utf8') };
  const window = await openMainWindow(browser, settings, async ({ channel, payload }) => handlers[String(channel)]?.(payload));
  await new Promise<void>(resolve => window.onLoaded(resolve));
  const { page } = await driveWindow(profileFolder);
  await page.getByLabel('Username').fill('meera');
  await page.getByRole('textbox', { name: 'Password' }).fill('password');
  await page.keyboard.press('Enter');
  await page.getByRole('combobox', { name: 'Find a patient or invoice' }).waitFor();

  return {
    page,
    db,
    core,
    async close() {
      browser.session.post('Browser.close');
      await browser.ended;
      await wait(300); // the browser's other processes need time to release the profile
      rmSync(profileFolder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
      await core.close();
      own.close();
    },
  };
}
