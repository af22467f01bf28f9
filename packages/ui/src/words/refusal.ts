// Refusals in words. Every refused request arrives as an error whose message is its code; nobody is shown the code itself.
import { ownValue } from '@orvane/domain';

/** Sentences by refusal code. */
export type RefusalWords = Readonly<Record<string, string>>;

/** For a code that no table holds. */
export const OTHER = 'That did not work. Try again.';

/** Of a text that the lab's server could never take, such as one pasted with a tab. */
export const NOT_STORABLE = 'Something entered is too long or holds characters that cannot be saved.';

/** Of what this computer lacks since it started with a part missing, such as its PDFs. */
export const NOT_STARTED = 'The app did not start fully, so it can’t do that. Close it and open it again.';

/** Of this computer itself. Any step can meet them, so they hold on every screen, beside whatever words it has of its own. */
const OF_THE_COMPUTER: RefusalWords = {
  DISK_FULL: 'The disk is full. Free some space, then try again.',
  FILE_IN_USE: 'That file is open in another program. Close it there, then save again.',
};

export const codeOf = (error: unknown): string => (error instanceof Error ? error.message : '');

/** The sentence of a code that tells of this computer itself. */
export const computerProblem = (code: string): string | undefined => ownValue(OF_THE_COMPUTER, code);

/** The sentence of the first table that knows the refusal, for a screen that has its own for all others. */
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
