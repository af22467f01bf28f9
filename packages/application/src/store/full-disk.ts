/** The database's code and the file system's, which tell the same. */
const CODES: readonly unknown[] = ['SQLITE_FULL', 'ENOSPC'];

/** Whether a step failed only for lack of room: once there is some, the same step goes through. */
export const isDiskFull = (error: unknown): boolean => error instanceof Error && 'code' in error && CODES.includes(error.code);
