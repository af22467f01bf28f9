/** Error codes of SQLite and the file system for a full disk. SQLITE_IOERR_SHMSIZE occurs when the database is opened. */
const CODES: readonly unknown[] = ['SQLITE_FULL', 'SQLITE_IOERR_SHMSIZE', 'ENOSPC'];

/** Whether a step failed only because the disk is full. The step can be repeated as soon as there is space. */
export const isDiskFull = (error: unknown): boolean => error instanceof Error && 'code' in error && CODES.includes(error.code);
