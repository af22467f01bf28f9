// Starts the back end. Only one instance of the application runs, with one window, and the database is closed before the process
// ends.
import './side-doors.ts';
import { readFileSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import packageJson from '../../package.json' with { type: 'json' };
import { createDesktop, type MainWindow } from '../shell/index.ts';
import { askForPicturePath } from './ask-for-picture-path.ts';
import type { Runtime } from './bootstrap.ts';
import { trustSystemCertificates } from './certificates.ts';
import { reloadOnRebuild } from './dev-reload.ts';
import { type PreparedDocuments, prepareDocuments } from './documents.ts';
import { type HandlerTable, registerIpcHandlers } from './ipc/register.ts';
import { createConsoleLog } from './log.ts';
import type { DocumentOutput } from './pdf/index.ts';
import { closeOnQuit } from './quit.ts';
import type { Updater } from './updates/index.ts';

const APP_FOLDER = join(import.meta.dirname, '../..');
const PAGE_FOLDER = join(APP_FOLDER, 'dist/window');
const BRIDGE_SCRIPT = join(APP_FOLDER, 'dist/bridge.js');

const FIRST_QUESTIONS_MS = 1000;

/**
 * The address of the lab's server, if this version is built for one lab. If undefined, the configuration file has the address.
 */
const BUILT_IN_SERVER_URL: string | undefined = undefined;
/** The address where new versions are published. If it is empty, the application doesn't look for updates. */
const BUILT_IN_DOWNLOADS_URL = '';

const desktop = createDesktop(APP_FOLDER, { width: 1320, height: 900 });
const log = createConsoleLog(desktop);
let runtime: Runtime | null = null;
let mainWindow: MainWindow | null = null;
let updates: Updater | null = null;
/** Creates and prints PDFs. Null until the PDF library is loaded, or if loading failed. */
let documents: DocumentOutput | null = null;

/** Whether PDFs can be created on this computer. In a debugger, the value can be read as the global `labPdfCheck`. */
let pdfCheck: 'pending' | PreparedDocuments['check'] = 'pending';
Object.defineProperty(globalThis, 'labPdfCheck', { get: () => pdfCheck });

const { exitApp, endAfter, installOnExit, installsOnExit } = closeOnQuit({
  desktop,
  log,
  stopWaiting,
  core: () => runtime?.core,
});
// Node's default handler would print the error's message, which may contain data from the window.
process.on('uncaughtException', endAfter);

if (!(await desktop.claimSingleInstance(focusMainWindow))) await desktop.exit(0);
try {
  await main();
} catch (error) {
  if (!desktop.isPackaged) console.error(error);
  log.error('The app could not start.');
  await exitApp(1);
}

async function main(): Promise<void> {
  await desktop.ready();
  const output = Promise.withResolvers<DocumentOutput | null>();
  // The window opens while the database is being opened. Its requests wait until the handlers are registered.
  const [handlers, window] = await Promise.all([startBackEnd(output.promise), createWindow()]);
  registerIpcHandlers(desktop, handlers, sender => sender.window === window && sender.isMainFrame);

  // The PDF library is loaded only after the page's first requests, because loading it blocks the back end for a moment.
  await new Promise<void>(loaded => window.onLoaded(loaded));
  await wait(FIRST_QUESTIONS_MS);
  ({ documents, check: pdfCheck } = await prepareDocuments(desktop, log));
  output.resolve(documents);
}

async function startBackEnd(output: Promise<DocumentOutput | null>): Promise<HandlerTable> {
  // These modules are imported here, not at the top of the file, so that they load while the browser for the window starts.
  // Loading them takes about as long as starting the browser.
  const [{ bootstrap }, { createIpcHandlers }, { createUpdater, openInstaller }] = await Promise.all([
    import('./bootstrap.ts'),
    import('./ipc/index.ts'),
    import('./updates/index.ts'),
  ]);
  // The certificates must be trusted before `bootstrap` starts the first sync.
  trustSystemCertificates(log);
  const started = bootstrap({
    userDataDir: desktop.folders.userData,
    isPackaged: desktop.isPackaged,
    env: process.env,
    safeStorage: desktop.safeStorage,
    log,
    appVersion: packageJson.version,
    builtInServerUrl: BUILT_IN_SERVER_URL,
  });
  runtime = started.runtime;
  updates = createUpdater({
    downloadsUrl: BUILT_IN_DOWNLOADS_URL,
    allowHttp: !desktop.isPackaged,
    appVersion: packageJson.version,
    appName: desktop.appName,
    platform: process.platform,
    arch: process.arch,
    dir: join(desktop.folders.temporary, 'orvane-update'),
    log,
    required: async () => (await started.runtime?.core.sync.status())?.upgradeRequired ?? false,
    openInstaller: installer => openInstaller(installer, desktop),
    installOnQuit: installOnExit,
    quit: desktop.quit,
  });
  updates.start();
  const frame = {
    ...started,
    log,
    about: { appVersion: packageJson.version, computerName: hostname() },
    documents: output,
    updates,
  };
  return createIpcHandlers(frame);
}

/**
 * Stops open print dialogs and update checks, which would otherwise continue after the window has closed. They store no records,
 * so nothing is lost.
 */
function stopWaiting(): void {
  documents?.cancelPrints();
  updates?.stop();
}

async function createWindow(): Promise<MainWindow> {
  const window = await desktop.openMainWindow({ pageFolder: PAGE_FOLDER, bridgeScript: readFileSync(BRIDGE_SCRIPT, 'utf8') });
  mainWindow = window;
  window.onFileWanted(() => askForPicturePath(desktop, runtime?.core.session, log));
  window.onClosed(() => desktop.quit());
  if (!desktop.isPackaged && process.env.ORVANE_DEV_RELOAD === '1') {
    window.onClosed(reloadOnRebuild(join(PAGE_FOLDER, 'index.html'), () => window.reload(), log));
  }
  return window;
}

/**
 * Brings the window to the front when the user starts the application a second time. Returns false if the window has closed. The
 * second process then waits until this process has ended, and opens a new window.
 */
function focusMainWindow(): boolean | Promise<boolean> {
  // The user has started the application while it is already running. If this returns true, the new process ends without opening
  // a window. This is necessary before an update, because the installer must find no running application. If `mainWindow` is
  // null, the first window is still being opened.
  return installsOnExit() || (mainWindow?.bringToFront() ?? true);
}
