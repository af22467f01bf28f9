// Keeps the application up to date. Looks for a newer version, downloads its installer when the user asks for it, and installs
// it.
import type { UpdateFailure, UpdateStatus } from '@orvane/requests';
import type { Log } from '../log.ts';
import { downloadInstaller, UpdateDownloadError } from './download.ts';
import { type Installer, latestUrl, type PlatformKey, pickUpdate, platformKey } from './feed.ts';
import { fetchPublished } from './fetch-published.ts';
import type { DownloadedInstaller } from './installer.ts';
import { matchesPublishedFile } from './published-file.ts';

export const FIRST_CHECK_MS = 30_000;
export const CHECK_EVERY_MS = 6 * 3_600_000;
const CHECK_TIMEOUT_MS = 30_000;

export interface UpdaterDeps {
  /** The address of the published versions. If it is empty, the updater never checks. */
  downloadsUrl: string;
  /** Whether updates may be downloaded without https. True only in development. */
  allowHttp: boolean;
  appVersion: string;
  appName: string;
  platform: NodeJS.Platform;
  arch: NodeJS.Architecture;
  /** The folder for downloaded installers. */
  dir: string;
  log: Log;
  /** Whether the lab's server refuses this computer until the application is updated. */
  required(): Promise<boolean>;
  openInstaller(installer: DownloadedInstaller): Promise<void>;
  /** Starts the installer after the application has ended. */
  installOnQuit(installer: DownloadedInstaller): void;
  quit(): void;
}

export interface Updater {
  /** Starts to check regularly for newer versions of the application. */
  start(): void;
  stop(): void;
  status(): Promise<UpdateStatus>;
  /** Resolves when the download has ended, even if it failed; `status` returns the result. */
  download(): Promise<void>;
  install(): Promise<void>;
  quit(): void;
}

const PLATFORMS = { 'mac-arm64': 'mac', 'mac-x64': 'mac', 'win-x64': 'win' } as const satisfies Record<PlatformKey, string>;

type Update =
  | { state: 'none' }
  | { state: 'available'; offer: Installer }
  | { state: 'downloading'; offer: Installer; progress: number }
  | { state: 'failed'; offer: Installer; progress: number; failure: UpdateFailure }
  | { state: 'ready' | 'opened'; offer: Installer; progress: 1; path: string };

export function createUpdater(deps: UpdaterDeps): Updater {
  const { downloadsUrl, allowHttp, appVersion, appName, dir, log } = deps;
  const key = isDownloadsUrl(downloadsUrl, allowHttp) ? platformKey(deps.platform, deps.arch) : undefined;

  let update: Update = { state: 'none' };
  let wasRequired = false;
  let timers: { first: NodeJS.Timeout; every: NodeJS.Timeout } | undefined;

  const check = joining(async () => {
    if (!key) return;
    let latest: unknown;
    try {
      const answer = await fetchPublished(latestUrl(downloadsUrl), { signal: AbortSignal.timeout(CHECK_TIMEOUT_MS) });
      if (!answer.ok) throw new Error('The feed was refused');
      latest = await answer.json();
    } catch {
      log.warn('The update check failed; it is tried again later.');
      return;
    }
    update = afterCheck(update, pickUpdate(latest, key, appVersion, downloadsUrl));
  });

  const download = joining(async () => {
    if (update.state !== 'available' && update.state !== 'failed') return;
    const { offer } = update;
    const show = (progress: number) => {
      update = { state: 'downloading', offer, progress };
    };
    show(0);
    try {
      const path = await downloadInstaller(offer, { dir, onProgress: show });
      update = { state: 'ready', offer, progress: 1, path };
    } catch (error) {
      const failure = error instanceof UpdateDownloadError ? error.code : 'FAILED';
      update = { state: 'failed', offer, progress: 'progress' in update ? update.progress : 0, failure };
      log.warn(`The update download failed (${failure}).`);
    }
  });

  const install = joining(async () => {
    if (update.state !== 'ready') return;
    const { offer, path } = update;
    const installer = { path, size: offer.size, sha256: offer.sha256 };
    // The installer is checked again, because it may have been downloaded days ago. The system may have deleted the temporary
    // file since then.
    if (!(await matchesPublishedFile(path, installer))) {
      update = { state: 'failed', offer, progress: 1, failure: 'DAMAGED' };
      log.error('The downloaded installer is no longer what was published.');
      return;
    }
    if (key === 'win-x64') {
      deps.installOnQuit(installer);
      deps.quit();
      return;
    }
    try {
      await deps.openInstaller(installer);
      update = { state: 'opened', offer, progress: 1, path };
    } catch {
      log.error('The downloaded installer could not be opened.');
      update = { state: 'failed', offer, progress: 1, failure: 'FAILED' };
    }
  });

  return {
    start() {
      if (!key || timers) return;
      timers = { first: setTimeout(check, FIRST_CHECK_MS), every: setInterval(check, CHECK_EVERY_MS) };
    },
    stop() {
      clearTimeout(timers?.first);
      clearInterval(timers?.every);
    },
    async status() {
      const required = await deps.required().catch(() => false);
      if (required && !wasRequired) {
        wasRequired = true;
        void check();
      }
      return {
        state: update.state,
        appName,
        platform: key ? PLATFORMS[key] : null,
        version: 'offer' in update ? update.offer.version : null,
        progress: 'progress' in update ? update.progress : 0,
        failure: 'failure' in update ? update.failure : null,
        required,
      };
    },
    download,
    install,
    quit: deps.quit,
  };
}

/** Returns a function that runs `work` only once at a time. A call while `work` is running returns the same promise. */
function joining(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  return () => {
    running ??= work().finally(() => {
      running = undefined;
    });
    return running;
  };
}

/**
 * Returns the state after a check for a new version. `update` must be the current state, not the one from before the check,
 * because a download may have started during the check.
 */
function afterCheck(update: Update, offer: Installer | null): Update {
  switch (update.state) {
    case 'downloading':
    case 'ready':
    case 'opened':
      return update;
    case 'failed':
      // If the failed version is still the newest, the message about the failure stays visible. The next attempt uses the
      // version's details as they are published now, because the publisher may have corrected them.
      if (offer?.version === update.offer.version) return { ...update, offer };
      return offer ? { state: 'available', offer } : update;
    case 'none':
    case 'available':
      return offer ? { state: 'available', offer } : { state: 'none' };
  }
}

function isDownloadsUrl(text: string, allowHttp: boolean): boolean {
  const protocol = URL.parse(text)?.protocol;
  return protocol === 'https:' || (allowHttp && protocol === 'http:');
}
