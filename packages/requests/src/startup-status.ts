/** How the start went, as the window reads it. */
export type StartupStatus =
  | ReadyStatus
  | { status: 'activation-needed'; serverUrl: string }
  | { status: 'setup-needed'; configPath: string; problems: readonly string[] }
  | { status: 'encryption-unavailable' }
  | { status: 'database-too-new' }
  /** The code is the database's own name for the failure. */
  | { status: 'database-error'; code: string | null };

export interface ReadyStatus {
  status: 'ready';
  labName: string;
  /** The lab's logo as a data URL; absent until the lab has one. */
  logo?: string;
  appVersion: string;
  computerName: string;
}
