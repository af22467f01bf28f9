/*
 * Compares the application's window with a plain browser in two ways: how long it takes to start,
 * and how long a request from the page takes. For the start, both sides are launched as new
 * processes and polled over the browser's debugging port until the page contains a `main` element.
 * For the requests, one browser and one back end stay open for all runs, and both sides run their
 * loop inside the same page. Each `prepare` builds the application first and works in temporary
 * folders, which `close` deletes once the processes have ended.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { openBackEnd } from '../../src/main/ipc/test/back-end.ts';
import { findBrowser, hasDisplay, startBrowser } from '../../src/shell/browser.ts';
import { Session } from '../../src/shell/connection.ts';
import { openMainWindow } from '../../src/shell/main-window.ts';
import { BACK_END_SCRIPT, buildApplication } from '../build.ts';
import { openOwnKeyStore } from '../key-store.ts';
import type { Row, Sides } from './row.ts';

const root = join(import.meta.dirname, '../..');
const newFolder = () => mkdtempSync(join(tmpdir(), 'orvane-bench-'));
/**
 * A browser that has just ended may still hold or write files in its profile, so deleting is tried
 * again for a while. A folder that is already gone is no error.
 */
const remove = (folder: string) => rmSync(folder, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });

export const rows: Row[] = [
  { name: 'start to first page / bare browser to an empty page', aim: 1.5, runs: 15, prepare: prepareStart },
  { name: 'request of a person at work / bare round trip over the same pipe', aim: 1.5, runs: 21, prepare: prepareRequests },
];

async function prepareStart(): Promise<Sides> {
  await buildApplication();
  const userData = newFolder();
  const bareProfile = newFolder();
  writeFileSync(join(userData, 'lab-config.json'), '{"serverUrl":"https://lab.example"}');
  const env = {
    ...process.env,
    ORVANE_USER_DATA: userData,
    ORVANE_DEBUG_PORT: '0',
    DBUS_SESSION_BUS_ADDRESS: await openOwnKeyStore(userData),
    NODE_COMPILE_CACHE: join(root, 'node_modules/.cache/compiled'), // as set by `npm start`
  };
  // Without a display the browser has to run headless, and Chromium refuses to start as root with
  // its sandbox on. Port 0 lets the browser choose a free port, which it writes into its profile.
  // The page needs a `main` element, because `showsPage` looks for one.
  const bareFlags = [
    ...(hasDisplay() ? [] : ['--headless=new']),
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    `--user-data-dir=${bareProfile}`,
    '--remote-debugging-port=0',
    '--no-first-run',
    '--app=data:text/html,<main>Empty</main>',
  ];
  return {
    // The profile must be the folder that this side's browser really uses, since the port file is
    // read from there.
    ours: () => timeToFirstPage(join(userData, 'window'), () => spawn(process.execPath, [BACK_END_SCRIPT], { env })),
    floor: () => timeToFirstPage(bareProfile, () => spawn(findBrowser(process.env.ORVANE_BROWSER) ?? '', bareFlags)),
    close: () => [userData, bareProfile].forEach(remove),
  };
}

/**
 * Returns the time from starting a process until its window shows something. Both the application and a plain browser are
 * measured this way.
 */
async function timeToFirstPage(profile: string, start: () => ChildProcess): Promise<number> {
  const portFile = join(profile, 'DevToolsActivePort');
  // A port file left by the previous run would point to a browser that has ended, so it is deleted
  // before the start.
  rmSync(portFile, { force: true });
  const startedAt = performance.now();
  const child = start();
  // Listens from the beginning, so that the exit can't be missed between the kill and the wait.
  const ended = new Promise(resolve => child.on('exit', resolve));
  // Until the browser is ready, the file is missing or the port doesn't answer, and `showsPage`
  // rejects. That counts as "not yet". The pause of 2 ms limits how much polling adds to the
  // result.
  while (!(await showsPage(portFile).catch(() => false))) await wait(2);
  const duration = performance.now() - startedAt;
  child.kill('SIGTERM');
  await ended;
  await wait(300); // the browser's other processes need time to release the profile
  return duration;
}

async function showsPage(portFile: string): Promise<boolean> {
  // The first line of the file is the port; the next one is a path that isn't needed here.
  const port = readFileSync(portFile, 'utf8').split('\n')[0];
  const pages = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as {
    type: string;
    webSocketDebuggerUrl: string;
  }[];
  const socket = new WebSocket(pages.find(({ type }) => type === 'page')?.webSocketDebuggerUrl ?? '');
  const { promise, resolve, reject } = Promise.withResolvers<boolean>();
  socket.onopen = () =>
    socket.send(
      JSON.stringify({ id: 1, method: 'Runtime.evaluate', params: { expression: "!!document.querySelector('main')" } }),
    );
  // No events are enabled on this socket, so the first message is the response to the request
  // above. Anything but `true` means that the page isn't there yet.
  socket.onmessage = ({ data }) => resolve(JSON.parse(data).result?.result?.value === true);
  socket.onerror = reject;
  return promise.finally(() => socket.close());
}

const CALLS = 200;

async function prepareRequests(): Promise<Sides> {
  await buildApplication();
  const profileFolder = newFolder();
  const browser = await startBrowser({ profileFolder, width: 1320, height: 900, devTools: false });
  const { activate, close, handlers, login } = await openBackEnd();
  await activate();
  await login('anjali');
  const settings = { pageFolder: join(root, 'dist/window'), bridgeScript: readFileSync(join(root, 'dist/bridge.js'), 'utf8') };
  const window = await openMainWindow(browser, settings, async ({ channel, payload }) => handlers[String(channel)]?.(payload));
  // The measured code calls `orvane` in the page, so the page must have loaded first.
  await new Promise<void>(resolve => window.onLoaded(resolve));

  const targetId = browser.pageId;
  // A second session on the same page. With `flatten`, its messages travel over the browser's
  // existing connection, so the floor uses the same pipe as `ours`.
  const page = new Session(
    browser.connection,
    (await browser.session.send('Target.attachToTarget', { targetId, flatten: true })).sessionId,
  );
  // The shortest possible round trip, for comparison: the page calls this process, which calls back at once.
  page.on('Runtime.bindingCalled', ({ name }) => name === 'bare' && page.post('Runtime.evaluate', { expression: 'answered()' }));
  await page.send('Runtime.enable');
  await page.send('Runtime.addBinding', { name: 'bare' });
  // The loop and the clock run inside the page, so the message that starts them isn't counted.
  // `awaitPromise` makes the browser respond with the finished number, the average of 200 calls
  // made one after the other.
  const timeInPage = async (call: string): Promise<number> => {
    const expression = `(async () => {
      const start = performance.now();
      for (let call = 0; call < ${CALLS}; call++) await ${call};
      return (performance.now() - start) / ${CALLS};
    })()`;
    return (await page.send('Runtime.evaluate', { expression, awaitPromise: true })).result.value;
  };
  return {
    // This request does almost no work, so its time is that of sending a request and getting the response.
    ours: () => timeInPage('orvane.listLabs()'),
    // `answered` is a global variable that each call replaces. This works because the loop waits
    // for one answer before it makes the next call.
    floor: () => timeInPage("new Promise(resolve => { answered = resolve; bare(''); })"),
    async close() {
      // The browser must have ended before its profile is deleted. The back end closes last, so it
      // can still answer the window until then.
      browser.session.post('Browser.close');
      await browser.ended;
      remove(profileFolder);
      await close();
    },
  };
}
