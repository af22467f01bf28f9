/** The result of the application's start, as sent to the window. */
export type StartupStatus =
  | ReadyStatus
  | { status: 'activation-needed'; serverUrl: string }
  | { status: 'setup-needed'; configPath: string; problems: readonly string[] }
  | { status: 'encryption-unavailable' }
  | { status: 'database-too-new' }
  /** `code` is DISK_FULL or an error code of the database or operating system. It is null if the error has no code. */
  | { status: 'database-error'; code: string | null };

export interface ReadyStatus {
  status: 'ready';
  labName: string;
  /** The lab's logo as a data URL. Missing if the lab has none. */
  logo?: string;
  appVersion: string;
  computerName: string;
}
