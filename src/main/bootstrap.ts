import { join } from 'node:path';
import { isDiskFull } from '@orvane/application';
import type { StartupStatus } from '@orvane/requests';
import { codeOf, DatabaseTooNewError, EncryptionUnavailableError } from '../core/db/errors.ts';
import { SafeStorageKeyProvider } from '../core/db/key-file.ts';
import { type CompositionOptions, createDesktopCore, type DesktopCore } from '../core/desktop-core.ts';
import { type Fetch, fetchWithLimits, withAppVersion } from '../core/sync/http.ts';
import { labServerClients } from '../core/sync/server-clients.ts';
import { uuidV7 } from '../core/uuid-v7.ts';
import type { SafeStorage } from '../shell/index.ts';
import { type Activate, createActivation } from './activation.ts';
import { loadConfig } from './config.ts';
import type { Log } from './log.ts';

export interface BootstrapOptions {
  userDataDir: string;
  isPackaged: boolean;
  env: NodeJS.ProcessEnv;
  safeStorage: SafeStorage;
  log: Log;
  appVersion: string;
  builtInServerUrl?: string | undefined;
  fetch?: Fetch;
  hasher?: CompositionOptions['hasher'];
}

/** The running back end, once the database is open. */
export interface Runtime {
  core: DesktopCore;
  activate: Activate;
}

/**
 * Whether the application can run, and if not, why. The status `ready` doesn't contain the lab's name and logo. They are added
 * when the window asks for the status, because they may change.
 */
export type Startup = { status: 'ready' } | Exclude<StartupStatus, { status: 'ready' }>;

export interface Bootstrapped {
  startup: Startup;
  /** Null if the application can't run. */
  runtime: Runtime | null;
}

/** Opens the database, or returns the reason why the application can't run. It never runs with an unencrypted database. */
export function bootstrap(options: BootstrapOptions): Bootstrapped {
  const { userDataDir, isPackaged, env, log, builtInServerUrl } = options;
  const loaded = loadConfig({ userDataDir, env, allowEnvOverrides: !isPackaged, builtInServerUrl });
  if (!loaded.ok) {
    return { startup: { status: 'setup-needed', configPath: loaded.configPath, problems: loaded.problems }, runtime: null };
  }
  const { serverUrl } = loaded.config;
  if (URL.parse(serverUrl)?.protocol === 'http:') {
    log.warn('Syncing over plain http, which is allowed for the development setup only.');
  }
  try {
    const server = {
      baseUrl: serverUrl,
      fetch: withAppVersion(options.fetch ?? fetchWithLimits, options.appVersion),
    };
    const core = openCore(options, server, loaded.identityOverride);
    const runtime = { core, activate: createActivation(core, server, log) };
    if (!core.identity()) return { startup: { status: 'activation-needed', serverUrl }, runtime };
    core.sync.start();
    return { startup: { status: 'ready' }, runtime };
  } catch (error) {
    return { startup: refusalOf(error, log), runtime: null };
  }
}

/** `getLabComputerToken` is called for each request, because the computer may be activated later. */
function openCore(
  { userDataDir, safeStorage, log, appVersion, hasher }: BootstrapOptions,
  server: { baseUrl: string; fetch: Fetch },
  identityOverride: CompositionOptions['identityOverride'],
): DesktopCore {
  const getLabComputerToken = (): string => {
    const identity = core.identity();
    if (!identity) throw new Error('This computer is not activated');
    return identity.labComputerToken;
  };
  const core = createDesktopCore({
    dbPath: join(userDataDir, 'lab.sqlite'),
    keys: new SafeStorageKeyProvider(safeStorage, join(userDataDir, 'db-key.enc')),
    identityOverride,
    clock: { now: () => new Date() },
    ids: { next: uuidV7 },
    appVersion,
    ...labServerClients({ ...server, getLabComputerToken }),
    ...(hasher && { hasher }),
    onSyncProblem: code => log.warn(`Sync problem: ${code}`),
    onAuditProblem: (code, count) => log.warn(`Audit problem: ${code}${count === undefined ? '' : ` (${count})`}`),
  });
  return core;
}

/**
 * Turns an error into the reason why the application can't start. Only codes are passed on, because the error's message may
 * contain details of the database.
 */
function refusalOf(error: unknown, log: Log): Startup {
  if (error instanceof EncryptionUnavailableError) {
    log.error('Refusing to start: encryption is unavailable.');
    return { status: 'encryption-unavailable' };
  }
  if (error instanceof DatabaseTooNewError) {
    log.error('Refusing to start: the database is newer than this app.');
    return { status: 'database-too-new' };
  }
  const code = codeOf(error) ?? null;
  log.error(`Refusing to start: the database could not be opened (${code ?? 'UNKNOWN'}).`);
  return { status: 'database-error', code: isDiskFull(error) ? 'DISK_FULL' : code };
}
