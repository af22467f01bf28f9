// Finds the message to show for an error. If a request is refused, the `message` of its error is only a code, such as
// `FORBIDDEN`.
import { ownValue } from '@orvane/domain';

/** Messages by error code. */
export type RefusalWords = Readonly<Record<string, string>>;

/** The message for an unknown error code. */
export const OTHER = 'That did not work. Try again.';

/** The message for text that the server can't store, such as text with a tab. */
export const NOT_STORABLE = 'Something entered is too long or holds characters that cannot be saved.';

/** The message if a date field contains `INVALID_DATE`. */
export const NOT_A_DATE = 'The date is incomplete or doesn’t exist. Correct it.';

/** The message if a part of the program, such as the one for PDFs, failed to start. */
export const NOT_STARTED = 'The app did not start fully, so it can’t do that. Close it and open it again.';

/** The message if an administrator has retired this computer. The lab would never receive what is saved here. */
export const RETIRED = 'This computer was retired, so nothing more can be saved on it. Use another computer.';

/** Errors of this computer. They can occur on every page, in addition to the page's own errors. */
const OF_THE_COMPUTER: RefusalWords = {
  DISK_FULL: 'The disk is full. Free some space, then try again.',
  THIS_COMPUTER_RETIRED: RETIRED,
  FILE_IN_USE: 'That file is open in another program. Close it there, then save again.',
};

export const codeOf = (error: unknown): string => (error instanceof Error ? error.message : '');

/** Returns the message for a problem of this computer, such as a full disk. Undefined for all other error codes. */
export const computerProblem = (code: string): string | undefined => ownValue(OF_THE_COMPUTER, code);

/** Returns the message for an error. Returns undefined for an unknown error code, so that the page can show its own message. */
export function knownRefusal(error: unknown, ...tables: readonly RefusalWords[]): string | undefined {
  const code = codeOf(error);
  for (const table of tables) {
    const words = ownValue(table, code);
    if (words !== undefined) return words;
  }
  return computerProblem(code);
}

export const refusalText = (error: unknown, ...tables: readonly RefusalWords[]): string =>
  knownRefusal(error, ...tables) ?? OTHER;
