import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, lstatSync, readFileSync, readlinkSync, statSync, unlinkSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { Connection, Session } from './connection.ts';
import { keepOnlyFirstWindowOpen } from './lock-down.ts';
import { blockSessionAndCrashFiles, CRASH_FOLDER, writeBrowserPreferences } from './preferences.ts';
import { createTemporaryFolder, deletePrintedFiles, removeTemporaryFolder } from './printed-files.ts';
import { Printing } from './printing.ts';
import { findProgram } from './programs.ts';

/** The browsers that can show the window, by operating system. All of them use the same debugging protocol. */
const BROWSERS: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  linux: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'],
  darwin: [
    '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
    '/Applications/Chromium.app/Contents/MacOS/Chromium',
    '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ],
  win32: ['ProgramFiles', 'ProgramFiles(x86)', 'LocalAppData'].flatMap(place => {
    const folder = process.env[place];
    return folder
      ? [join(folder, 'Google/Chrome/Application/chrome.exe'), join(folder, 'Microsoft/Edge/Application/msedge.exe')]
      : [];
  }),
};

/** Returns the path of the named browser, or of the first one found on this computer. */
export const findBrowser = (named: string | undefined): string | undefined =>
  named ? findProgram([named]) : findProgram(BROWSERS[process.platform] ?? [], path => !isSnap(path));

const SNAPS = '/snap/bin/';
/** A file smaller than this, in bytes, may be a script that starts a browser. Browsers themselves are far larger. */
const SCRIPT_BYTES = 20_000;

/**
 * Whether a browser is a snap package, or a script that starts one. Snaps can't write to hidden folders, where the browser's
 * profile must be stored.
 */
const isSnap = (path: string): boolean =>
  path.includes(SNAPS) || (statSync(path).size < SCRIPT_BYTES && readFileSync(path, 'latin1').includes(SNAPS));

export const NO_BROWSER =
  'No browser to open the window with: install Chromium (on Ubuntu Google Chrome), or name one in ORVANE_BROWSER';

export function hasDisplay(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY);
}

/** The window opens with this empty page, and loads the application's page once that is ready. */
const EMPTY_PAGE = 'data:text/html,<title>Orvane</title>';

/** Browser features that the window doesn't need. The last one keeps a spare process ready for pages of other sites. */
const UNUSED = [
  'MediaRouter',
  'OptimizationHints',
  'OptimizationGuideModelDownloading',
  'SafeBrowsing',
  'Translate',
  'SpareRendererForSitePerProcess',
];

/**
 * This browser feature delays the timers of hidden pages by up to a minute. It is switched off, so that idle computers lock in
 * time.
 */
const LATE_TIMERS = 'IntensiveWakeUpThrottling';

/**
 * With this browser feature, a separate process hands documents over to the printer. On Linux, this process often ends too early,
 * and the document is lost although the browser reports that it was printed.
 */
const LOST_PRINTS = process.platform === 'linux' ? ['EnableOopPrintDrivers'] : [];

const FLAGS = [
  '--remote-debugging-pipe',
  `--app=${EMPTY_PAGE}`,
  // Switches off the browser's keys and menu items for printing the page, opening windows and searching the web.
  '--force-app-mode',
  // On Linux, this keeps the desktop from grouping the window with the user's own browser windows.
  '--class=Orvane',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-background-mode',
  '--disable-component-update',
  '--disable-domain-reliability',
  '--disable-breakpad',
  '--disable-client-side-phishing-detection',
  '--disable-default-apps',
  `--disable-features=${[...UNUSED, LATE_TIMERS, ...LOST_PRINTS]}`,
  // Makes date boxes use the page's language. Otherwise they would use the browser's, and many browsers have only American
  // English.
  '--enable-features=LangAttributeAwareFormControlUI',
  '--disable-extensions',
  '--disable-sync',
  '--disable-quic',
  '--deny-permission-prompts',
  '--hide-crash-restore-bubble',
  // The profile contains no secrets, so the browser needn't ask the user to unlock the key store.
  '--password-store=basic',
  '--use-mock-keychain',
  // All network traffic goes to a proxy that doesn't exist. This blocks every request that the back end doesn't answer itself.
  '--proxy-server=127.0.0.1:9',
  '--proxy-bypass-list=<-loopback>',
  // Makes WebRTC connections use the proxy.
  '--webrtc-ip-handling-policy=disable_non_proxied_udp',
  // Blocks every DNS lookup, because even a lookup would send the host name to the domain's owner.
  '--host-resolver-rules=MAP * ~NOTFOUND',
  // Hides the security warning that the browser shows because of `--host-resolver-rules`.
  '--test-type',
  // Without this flag, the page's first error would cause a delay, because the browser would parse the whole script again to find
  // line numbers.
  '--js-flags=--no-enable-lazy-source-positions',
];

export interface BrowserSettings {
  profileFolder: string;
  /**
   * The window's size if the browser runs without a display, as in tests. On a display, the browser chooses the size and
   * remembers the user's changes.
   */
  width: number;
  height: number;
  /** The path or command name of the browser to use. If left out, an installed browser is used. Only set in development. */
  program?: string | undefined;
  /**
   * Opens a port for automated tests. Only set in development, because every user of the computer could control the window
   * through this port.
   */
  debugPort?: string | undefined;
  /** Whether the browser's developer tools can be opened. */
  devTools: boolean;
}

export interface Browser {
  readonly connection: Connection;
  readonly session: Session;
  /** The page in the application's window, and its id in the browser. */
  readonly page: Session;
  readonly pageId: string;
  readonly printing: Printing;
  /** Closes the browser normally, so that it can write the page's latest data to the disk. If it hangs, it is killed. */
  close(): void;
  /** Resolves when the browser's process has ended for any reason. */
  readonly ended: Promise<void>;
}

/** The browser is killed if it still runs this many milliseconds after it was closed. */
export const LONGEST_CLOSING_MS = 5000;

const START_ATTEMPTS = 25;
const NEXT_ATTEMPT_MS = 200;

/**
 * Starts the browser for the window. If an earlier window is still closing, the new browser ends immediately. The start is then
 * tried again for some seconds.
 */
export async function startBrowser(settings: BrowserSettings): Promise<Browser> {
  const command = findBrowser(settings.program);
  if (!command) throw new Error(NO_BROWSER);
  // `sizeFlags` must run first. It checks whether the profile is new, and `writeBrowserPreferences` creates the profile.
  const size = sizeFlags(settings);
  writeBrowserPreferences(settings.profileFolder);
  await blockSessionAndCrashFiles(settings.profileFolder);
  dropForeignLock(settings.profileFolder);
  for (let attempt = 0; attempt < START_ATTEMPTS; attempt++) {
    const browser = launch(command, settings, size);
    keepOnlyFirstWindowOpen(browser.session, settings.devTools);
    const first = await attachToFirstPage(browser);
    if (first) return { ...browser, page: new Session(browser.connection, first.sessionId), pageId: first.targetInfo.targetId };
    await wait(NEXT_ATTEMPT_MS);
  }
  throw new Error(`The browser ends as soon as it is started: ${command}`);
}

function sizeFlags({ profileFolder, width, height }: BrowserSettings): string[] {
  if (!hasDisplay()) return ['--headless=new', `--window-size=${width},${height}`];
  const isFirstStart = !existsSync(join(profileFolder, 'Default'));
  return isFirstStart ? ['--start-maximized'] : [];
}

/**
 * Removes the browser's lock file if it contains an old name of this computer. The file stays after a power cut. If the computer
 * is then renamed, the browser would refuse to start. Only one copy of the application runs at a time, so the lock isn't in use.
 */
function dropForeignLock(profileFolder: string): void {
  const lock = join(profileFolder, 'SingletonLock');
  const isThere = lstatSync(lock, { throwIfNoEntry: false })?.isSymbolicLink();
  if (isThere && !readlinkSync(lock).startsWith(`${hostname()}-`)) unlinkSync(lock);
}

type Launched = Omit<Browser, 'page' | 'pageId'>;

/**
 * Waits for the browser's first page, or returns undefined if the browser ends. Waiting for the event is quicker than asking for
 * a list of pages during the start.
 */
async function attachToFirstPage({ session, ended }: Launched): Promise<Protocol.Target.AttachedToTargetEvent | undefined> {
  const attached = new Promise<Protocol.Target.AttachedToTargetEvent | undefined>(resolve => {
    session.on('Target.attachedToTarget', event => {
      if (event.targetInfo.type === 'page') resolve(event);
    });
    ended.then(() => resolve(undefined));
  });
  // The browser's developer tools first appear with the type "other", so this type is watched too.
  const filter = [{ type: 'page' }, { type: 'other' }];
  session.post('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true, filter });
  return attached;
}

function launch(command: string, { profileFolder, debugPort }: BrowserSettings, size: readonly string[]): Launched {
  const flags = [...FLAGS, ...size, `--user-data-dir=${profileFolder}`];
  // The browser's sandbox doesn't work for root, for example on a build machine. Users never run the application as root.
  if (process.getuid?.() === 0) flags.push('--no-sandbox');
  if (debugPort !== undefined) flags.push(`--remote-debugging-port=${debugPort}`);

  const temporary = createTemporaryFolder(profileFolder);
  const child: ChildProcess = spawn(command, flags, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    env: {
      ...process.env,
      ...(temporary && { TMPDIR: temporary }),
      BREAKPAD_DUMP_LOCATION: join(profileFolder, CRASH_FOLDER),
    },
  });
  const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const ended = new Promise<void>(resolve => {
    child.on('exit', () => resolve());
    child.on('error', () => resolve());
  });
  ended.then(() => {
    connection.close();
    if (temporary) removeTemporaryFolder(temporary);
  });
  const session = new Session(connection);
  const printing = new Printing(session, connection, () => temporary && deletePrintedFiles(temporary));
  const close = () => {
    session.post('Browser.close');
    setTimeout(() => child.kill('SIGKILL'), LONGEST_CLOSING_MS).unref();
  };
  // The browser closes its pipes when it ends. Its process may still hang after that.
  child.stdio[4]?.on('close', close);
  return { connection, session, printing, close, ended };
}
