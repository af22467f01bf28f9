import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, lstatSync, readFileSync, readlinkSync, statSync, unlinkSync } from 'node:fs';
import { hostname } from 'node:os';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as wait } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { Connection, Session } from './connection.ts';
import { closeOtherWindows } from './lock-down.ts';
import { CRASH_FOLDER, keepNoTraces, writePreferences } from './preferences.ts';
import { findProgram } from './programs.ts';

/** The window is a page of the browser that the computer has; each of these speaks the same protocol. */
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

/** The named browser, or the first that this computer has. */
export const findBrowser = (named: string | undefined): string | undefined =>
  named ? findProgram([named]) : findProgram(BROWSERS[process.platform] ?? [], path => !isSnap(path));

const SNAPS = '/snap/bin/';
/** Far more than any script that only starts a browser, and far less than a browser. */
const SCRIPT_BYTES = 20_000;

/** Ubuntu's Chromium, or the script that calls it. A snap may not write to hidden folders, as the window's profile is. */
const isSnap = (path: string): boolean =>
  path.includes(SNAPS) || (statSync(path).size < SCRIPT_BYTES && readFileSync(path, 'latin1').includes(SNAPS));

export const NO_BROWSER =
  'No browser to open the window with: install Chromium (on Ubuntu Google Chrome), or name one in ORVANE_BROWSER';

export function hasDisplay(): boolean {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY);
}

/** An empty page that needs no network: the window opens on it and shows the application's own as soon as that is ready. */
const EMPTY_PAGE = 'data:text/html,<title>Orvane</title>';

/** A window on one page has no use for them; the last keeps a whole process ready for the pages of other sites. */
const UNUSED = [
  'MediaRouter',
  'OptimizationHints',
  'OptimizationGuideModelDownloading',
  'SafeBrowsing',
  'Translate',
  'SpareRendererForSitePerProcess',
];

/** It wakes the timers of a page hidden for long once a minute: an idle computer would lock that much later. */
const LATE_TIMERS = 'IntensiveWakeUpThrottling';

const FLAGS = [
  '--remote-debugging-pipe',
  `--app=${EMPTY_PAGE}`,
  // On Linux the desktop would count the window among the person's own browser windows.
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
  `--disable-features=${[...UNUSED, LATE_TIMERS]}`,
  // Date boxes follow the page's language. Otherwise they follow the browser's, and many come in American English alone.
  '--enable-features=LangAttributeAwareFormControlUI',
  '--disable-extensions',
  '--disable-sync',
  '--disable-quic',
  '--deny-permission-prompts',
  '--hide-crash-restore-bubble',
  // The profile holds no secret, and the browser must not ask the person to unlock the key store for it.
  '--password-store=basic',
  '--use-mock-keychain',
  // Nobody listens there: whatever the page or the browser itself tries past our own answers ends here.
  '--proxy-server=127.0.0.1:9',
  '--proxy-bypass-list=<-loopback>',
  // Calls between pages ask for addresses and send past the proxy unless told not to.
  '--webrtc-ip-handling-policy=disable_non_proxied_udp',
  // No name is looked up either, since the question alone would carry it to whoever owns the domain.
  '--host-resolver-rules=MAP * ~NOTFOUND',
  // Otherwise each start warns that the rule above puts security at risk.
  '--test-type',
  // While we listen to the page, its first error would have the whole of its script read a second time for the lines.
  '--js-flags=--no-enable-lazy-source-positions',
];

export interface BrowserSettings {
  profileFolder: string;
  /** The size of a page that no display shows; on a screen the browser fits the window to it, and remembers what people choose. */
  width: number;
  height: number;
  /** Any other browser than the computer's first; never given in an installed copy, as is the port. */
  program?: string | undefined;
  /** Opens a port through which tests drive the window, and which every account on the computer can use. */
  debugPort?: string | undefined;
  /** Whether developers may open the browser's tools for the page. */
  devTools: boolean;
}

export interface Browser {
  readonly connection: Connection;
  readonly session: Session;
  /** The page that it opened with, and its name among the others. */
  readonly page: Session;
  readonly pageId: string;
  /** Settles when the browser's process has ended, for whatever reason. */
  readonly ended: Promise<void>;
}

const START_ATTEMPTS = 25;
const NEXT_ATTEMPT_MS = 200;

/**
 * A window that is still closing holds the profile for a moment. A new browser then hands over to it and ends at once, so
 * it is started again until the profile is free.
 */
export async function startBrowser(settings: BrowserSettings): Promise<Browser> {
  const command = findBrowser(settings.program);
  if (!command) throw new Error(NO_BROWSER);
  // A new profile shows only before the preferences are written into it.
  const size = sizeFlags(settings);
  writePreferences(settings.profileFolder);
  await keepNoTraces(settings.profileFolder);
  dropForeignLock(settings.profileFolder);
  for (let attempt = 0; attempt < START_ATTEMPTS; attempt++) {
    const browser = launch(command, settings, size);
    closeOtherWindows(browser.session, settings.devTools);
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
 * The browser marks the profile with the computer's name, and the mark stays after a power cut. Once the computer is renamed,
 * the browser would take it for another computer's and never open again. Only one copy of the application comes this far.
 */
function dropForeignLock(profileFolder: string): void {
  const lock = join(profileFolder, 'SingletonLock');
  const isThere = lstatSync(lock, { throwIfNoEntry: false })?.isSymbolicLink();
  if (isThere && !readlinkSync(lock).startsWith(`${hostname()}-`)) unlinkSync(lock);
}

type Launched = Omit<Browser, 'page' | 'pageId'>;

/** The browser tells of each page as it comes. To ask for them takes longer, since it is busy with its start. */
async function attachToFirstPage({ session, ended }: Launched): Promise<Protocol.Target.AttachedToTargetEvent | undefined> {
  const attached = new Promise<Protocol.Target.AttachedToTargetEvent | undefined>(resolve => {
    session.on('Target.attachedToTarget', event => {
      if (event.targetInfo.type === 'page') resolve(event);
    });
    ended.then(() => resolve(undefined));
  });
  // The developer tools begin as something other than a page.
  const filter = [{ type: 'page' }, { type: 'other' }];
  session.post('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true, filter });
  return attached;
}

function launch(command: string, { profileFolder, debugPort }: BrowserSettings, size: readonly string[]): Launched {
  const flags = [...FLAGS, ...size, `--user-data-dir=${profileFolder}`];
  // The browser's sandbox doesn't work for root, as on a build machine; people never run the application so.
  if (process.getuid?.() === 0) flags.push('--no-sandbox');
  if (debugPort !== undefined) flags.push(`--remote-debugging-port=${debugPort}`);

  const child: ChildProcess = spawn(command, flags, {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
    env: { ...process.env, BREAKPAD_DUMP_LOCATION: join(profileFolder, CRASH_FOLDER) },
  });
  const connection = new Connection(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const ended = new Promise<void>(resolve => {
    child.on('exit', () => resolve());
    child.on('error', () => resolve());
  });
  ended.then(() => connection.close());
  return { connection, session: new Session(connection), ended };
}
