import { join } from 'node:path';
import { DatabaseOpenError, DatabaseTooNewError, EncryptionUnavailableError } from '../core/db/errors.ts';
import { SafeStorageKeyProvider } from '../core/db/key-file.ts';
import { createDesktopCore, type DesktopCore } from '../core/desktop-core.ts';
import type { StartupStatus } from '../shared/index.ts';
import type { SafeStorage } from '../shell/index.ts';
import { loadConfig } from './config.ts';
import type { Log } from './log.ts';

export interface BootstrapOptions {
  userDataDir: string;
  isPackaged: boolean;
  env: NodeJS.ProcessEnv;
  safeStorage: SafeStorage;
  log: Log;
  builtInServerUrl?: string | undefined;
}

/** What runs once the database is open. */
export interface Runtime {
  core: DesktopCore;
}

/** "ready" is told in full only when the window asks, since the lab's name and logo may change meanwhile. */
export type Startup = { status: 'ready' } | Exclude<StartupStatus, { status: 'ready' }>;

export interface Bootstrapped {
  startup: Startup;
  /** Null after every refusal. */
  runtime: Runtime | null;
}

/** Decides whether the application may run. No way leads to a database that is not encrypted. */
export function bootstrap(options: BootstrapOptions): Bootstrapped {
  const { userDataDir, isPackaged, env, safeStorage, log, builtInServerUrl } = options;
  const loaded = loadConfig({ userDataDir, env, allowEnvOverrides: !isPackaged, builtInServerUrl });
  if (!loaded.ok) {
    return { startup: { status: 'setup-needed', configPath: loaded.configPath, problems: loaded.problems }, runtime: null };
  }
  const { serverUrl } = loaded.config;
  if (URL.parse(serverUrl)?.protocol === 'http:') {
    log.warn('Syncing over plain http, which is allowed for the development setup only.');
  }
  try {
    const core = createDesktopCore({
      databasePath: join(userDataDir, 'lab.sqlite'),
      keys: new SafeStorageKeyProvider(safeStorage, join(userDataDir, 'db-key.enc')),
      identityOverride: loaded.identityOverride,
    });
    return { startup: core.identity() ? { status: 'ready' } : { status: 'activation-needed', serverUrl }, runtime: { core } };
  } catch (error) {
    return { startup: refusalOf(error, log), runtime: null };
  }
}

/** Says why in codes only: the failure's message may hold details of the database. */
function refusalOf(error: unknown, log: Log): Startup {
  if (error instanceof EncryptionUnavailableError) {
    log.error('Refusing to start: encryption is unavailable.');
    return { status: 'encryption-unavailable' };
  }
  if (error instanceof DatabaseTooNewError) {
    log.error('Refusing to start: the database is newer than this app.');
    return { status: 'database-too-new' };
  }
  const code = error instanceof DatabaseOpenError ? (error.code ?? null) : null;
  log.error(`Refusing to start: the database could not be opened (${code ?? 'UNKNOWN'}).`);
  return { status: 'database-error', code };
}
