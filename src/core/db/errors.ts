/** The database cannot be opened encrypted, so the application must not run. Never carries the key. */
export class EncryptionUnavailableError extends Error {
  override readonly name: string = 'EncryptionUnavailableError';
}

/** Opening failed after the key was given; `code` is SQLite's name for the failure. Never carries SQL text or the key. */
export class DatabaseOpenError extends Error {
  override readonly name: string = 'DatabaseOpenError';
  readonly code: string | undefined;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** A newer version of the application wrote this database. */
export class DatabaseTooNewError extends DatabaseOpenError {
  override readonly name = 'DatabaseTooNewError';

  constructor(found: number, supported: number) {
    super(`Database schema version ${found} is newer than the supported version ${supported}`, 'SCHEMA_TOO_NEW');
  }
}

/** What the database or the system calls a failure, or else its cause. */
export function codeOf(error: unknown): string | undefined {
  if (!(error instanceof Error)) return undefined;
  return 'code' in error && typeof error.code === 'string' ? error.code : codeOf(error.cause);
}
