/** The database's codes and the file system's, which tell the same. The second comes as the database is opened. */
const CODES: readonly unknown[] = ['SQLITE_FULL', 'SQLITE_IOERR_SHMSIZE', 'ENOSPC'];

/** Whether a step failed only for lack of room: once there is some, the same step goes through. */
export const isDiskFull = (error: unknown): boolean => error instanceof Error && 'code' in error && CODES.includes(error.code);
