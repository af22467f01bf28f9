/**
 * Thrown if the database can't be opened with encryption, for example because the key is missing. The application must not run
 * then. The error never contains the key.
 */
export class EncryptionUnavailableError extends Error {
  override readonly name: string = 'EncryptionUnavailableError';
}

/**
 * The database couldn't be opened. `code` is the error code of SQLite or the operating system. The error never contains SQL text
 * or the key.
 */
export class DatabaseOpenError extends Error {
  override readonly name: string = 'DatabaseOpenError';
  readonly code: string | undefined;

  constructor(message: string, code?: string) {
    super(message);
    this.code = code;
  }
}

/** Thrown if a newer version of the application wrote the database. */
export class DatabaseTooNewError extends DatabaseOpenError {
  override readonly name = 'DatabaseTooNewError';

  constructor(found: number, supported: number) {
    super(`Database schema version ${found} is newer than the supported version ${supported}`, 'SCHEMA_TOO_NEW');
  }
}

export function codeOf(error: unknown): string | undefined {
  if (!(error instanceof Error)) return undefined;
  return 'code' in error && typeof error.code === 'string' ? error.code : codeOf(error.cause);
}
