/** The back end's log. Messages name codes and kinds of errors, never patient data, SQL, keys or tokens. */
export interface Log {
  info(message: string): void;
  warn(message: string): void;
  /** Of a failure, it says where it came from, and that only in runs from the source folder. */
  error(message: string, failure?: unknown): void;
}

// Whoever reads the lines, a terminal or the desktop's journal, may end before the application: they are lost then, and nothing
// else. Left alone, the second lost line fails where nothing catches it, and so does each line that tells of that, for ever.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

export const createLog = ({ isPackaged }: { isPackaged: boolean }): Log => ({
  info: message => console.info(`[lab] ${message}`),
  warn: message => console.warn(`[lab] ${message}`),
  error(message, failure) {
    console.error(`[lab] ${message}`);
    if (!isPackaged && failure instanceof Error) console.error(callsOf(failure));
  },
});

/** What a log line may say of a failure: its kind, never its message, which can hold anything. */
export const kindOf = (error: unknown): string => (error instanceof Error ? error.name : 'unknown');

/** Where it came from, without its message, whose own lines may look like calls. */
const callsOf = ({ stack = '', message }: Error): string =>
  stack
    .replace(message, '')
    .match(/^ +at .+$/gm)
    ?.join('\n') ?? '';
