/** The back end's log. Messages contain only codes and names of errors, never patient data, SQL, keys or tokens. */
export interface Log {
  info(message: string): void;
  warn(message: string): void;
  /** Logs an error message. The stack of `failure` is added only if the application runs from its sources. */
  error(message: string, failure?: unknown): void;
}

// Writing fails if the program that reads the log has ended. Without this handler, logging that error would fail again,
// endlessly.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

export const createConsoleLog = ({ isPackaged }: { isPackaged: boolean }): Log => ({
  info: message => console.info(`[lab] ${message}`),
  warn: message => console.warn(`[lab] ${message}`),
  error(message, failure) {
    console.error(`[lab] ${message}`);
    if (!isPackaged && failure instanceof Error) console.error(callsOf(failure));
  },
});

/** Returns the name of an error for the log. The error's message isn't logged, because it may contain a patient's data. */
export const getErrorName = (error: unknown): string => (error instanceof Error ? error.name : 'unknown');

/** Returns the calls in an error's stack. The message is removed first, because its lines may look like calls. */
const callsOf = ({ stack = '', message }: Error): string =>
  stack
    .replace(message, '')
    .match(/^ +at .+$/gm)
    ?.join('\n') ?? '';
